import { useEffect, useState } from 'preact/hooks'
import { LANGUAGE_NAMES, type Language } from '../../../../shared/i18n/languages'
import { SITE_HOSTS, siteLang } from '../../../../shared/site/site'
import { appRelease, appVersion, isNative } from '../../../core/platform/app'
import { getToken } from '../../../core/session/token'
import { currentLang, translate } from '../../../core/text/catalogue'
import { type ThemeChoice, useTheme } from '../../../core/theme/theme'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { GlobeIcon, LockIcon, MoonIcon, NewIcon, SayIcon } from '../../../kit/moreIcons'
import { Sheet } from '../../../kit/Sheet'
import { useStoryLangs } from '../content/langs'
import { fetchStoryLangs } from '../content/reads'
import { shouldUseHd, useVideoQuality } from '../media/hd'
import { useViewMode } from '../media/viewMode'
import { isAfterStoryNoiseOn, setAfterStoryNoise } from '../player/engine/settings'
import { readDimDelay, saveDimDelay } from '../player/preferences'
import { keepLanguage } from '../shell/appLanguage'
import { hasUnseenNews } from '../shell/news'
import {
  askNotifyPermission,
  type ReminderSetting,
  readReminder,
  saveReminder,
  scheduleReminder,
} from '../shell/reminder'
import { useUpdate } from '../shell/storeUpdate'
import { UpdateCard } from '../shell/UpdateDialog'
import WhatsNewSheet from '../shell/WhatsNew'
import AppearanceSheet from './AppearanceSheet'
import LanguageSettings, { type AvailableLanguage } from './LanguageSettings'
import PlaybackSettings, { dimLabel, type ToysChoice } from './PlaybackSettings'
import { Group, LinkRow, Row } from './rows'
import styles from './Settings.module.css'

type Part = 'playback' | 'languages' | 'appearance' | 'whatsNew'

/** How the app reads, in which languages, and how it looks. */
export default function Settings({ toys, onClose }: { toys?: ToysChoice; onClose: () => void }) {
  const [part, setPart] = useState<Part>()
  const back = useNestedBack(part !== undefined, () => setPart(undefined))
  const playback = usePlayback()
  const storyLangs = useStoryLangs()
  const theme = useTheme()
  const update = useUpdate()

  if (part === 'playback') return <PlaybackSettings {...playback} toys={toys} onClose={back} />
  if (part === 'languages') return <Languages storyLangs={storyLangs} onClose={back} />
  if (part === 'appearance') return <AppearanceSheet onClose={back} />
  if (part === 'whatsNew') return <WhatsNewSheet onClose={back} />

  const { mode, hdQuality, dim } = playback
  const reading = [translate(`st.set.viewShort.${mode}`), hdQuality ? 'HD' : 'SD', dimLabel(dim)]
  const privacy = SITE_HOSTS[0] && `https://${SITE_HOSTS[0]}/${siteLang(currentLang)}/privacy`
  return (
    <Sheet title={translate('set.title')} wide onClose={onClose}>
      {update && <UpdateCard u={update} />}
      <h3 class={classes(controls.label, styles.label)}>{translate('st.set.secSettings')}</h3>
      <Group>
        <Row
          Icon={SayIcon}
          label={translate('st.set.playback')}
          summary={reading.join(' · ')}
          onClick={() => setPart('playback')}
        />
        <Row
          Icon={GlobeIcon}
          label={translate('st.set.languages')}
          summary={languageSummary(storyLangs)}
          onClick={() => setPart('languages')}
        />
        <Row
          Icon={MoonIcon}
          label={translate('st.set.appearance')}
          summary={themeSummary(theme)}
          onClick={() => setPart('appearance')}
        />
      </Group>
      <h3 class={classes(controls.label, styles.label)}>{translate('st.set.secHelp')}</h3>
      <Group>
        <Row
          Icon={NewIcon}
          label={translate('whatsNew.title')}
          news={hasUnseenNews() ? translate('st.whatsNew.unread') : undefined}
          onClick={() => setPart('whatsNew')}
        />
        {privacy && <LinkRow Icon={LockIcon} label={translate('set.privacy')} href={privacy} />}
      </Group>
      <p class={styles.version}>
        Fenwyn · v{appRelease()}
        {!isNative() && appVersion() === 'dev' && ' · dev'}
      </p>
    </Sheet>
  )
}

function languageSummary([first = currentLang, ...others]: Language[]): string {
  return others.length > 0 ? `${LANGUAGE_NAMES[first]} · +${others.length}` : LANGUAGE_NAMES[first]
}

function themeSummary(theme: ThemeChoice): string {
  if (theme === 'dark') return translate('set.themeDark')
  return translate(theme === 'light' ? 'set.themeLight' : 'set.themeAuto')
}

/** The languages that have stories are asked for whenever the sheet opens. */
function Languages({ storyLangs, onClose }: { storyLangs: Language[]; onClose: () => void }) {
  const [avail, setAvail] = useState<AvailableLanguage[]>([])
  useEffect(() => {
    void fetchStoryLangs().then((found) =>
      setAvail(found.filter(({ stories, play = 0 }) => stories > 0 || play > 0)),
    )
  }, [])
  return (
    <LanguageSettings
      storyLangs={storyLangs}
      avail={avail}
      saveAppLang={getToken() ? keepLanguage : undefined}
      onClose={onClose}
    />
  )
}

/** What the reader and the player follow; the controls only see values and changes. */
function usePlayback() {
  const [noise, setNoise] = useState(isAfterStoryNoiseOn)
  const [dim, setDim] = useState(readDimDelay)
  const [remind, setRemind] = useState(readReminder)
  const [remindDenied, setRemindDenied] = useState(false)
  const quality = useVideoQuality()
  const keepReminder = (setting: ReminderSetting) => {
    saveReminder(setting)
    setRemind(setting)
  }
  return {
    mode: useViewMode(),
    hdQuality: shouldUseHd({ pref: quality }),
    noise,
    onNoise(isOn: boolean) {
      setAfterStoryNoise(isOn)
      setNoise(isOn)
    },
    dim,
    onDim(seconds: typeof dim) {
      saveDimDelay(seconds)
      setDim(seconds)
    },
    remind,
    remindDenied,
    async onRemindToggle(isOn: boolean) {
      const isAllowed = !isOn || (await askNotifyPermission())
      setRemindDenied(!isAllowed)
      if (!isAllowed) return
      keepReminder({ ...remind, on: isOn })
      await scheduleReminder()
    },
    async onRemindTime(time: string) {
      keepReminder({ ...remind, time })
      if (remind.on) await scheduleReminder()
    },
  }
}
