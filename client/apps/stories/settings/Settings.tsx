/*
 * Draws the main settings list and, in its place, whichever sub-sheet is open. A row sets part,
 * the switch returns the matching sheet, and back clears part to return to the list. Playback,
 * story languages and theme are read here, so that the rows can sum up what the sheets change.
 * After a change of account the reload goes through onChanged with a time limit. Which account
 * actions appear depends on useAccountState: a session, babies in the family, and a profile that
 * may still be unknown.
 */
import { useEffect, useState } from 'preact/hooks'
import { LANGUAGE_NAMES, type Language } from '../../../../shared/i18n/languages'
import { SITE_HOSTS, siteLang } from '../../../../shared/site/site'
import { inTime, quietly } from '../../../core/platform/jobs'
import { useAuth } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { currentLang, translate } from '../../../core/text/catalogue'
import { type ThemeChoice, useTheme } from '../../../core/theme/theme'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { LinkIcon } from '../../../kit/icons'
import { lazyScreen } from '../../../kit/lazyScreen'
import {
  ChatIcon,
  GlobeIcon,
  LockIcon,
  MoonIcon,
  NewIcon,
  PollIcon,
  SayIcon,
  StarIcon,
} from '../../../kit/moreIcons'
import { Sheet } from '../../../kit/Sheet'
import { useStoryLangs } from '../content/langs'
import { fetchStoryLangs } from '../content/reads'
import { noteRateTap, storeRateLink } from '../support/rate'
import { hasUnseenNews } from '../updates/news'
import { useUpdate } from '../updates/storeUpdate'
import { UpdateCard } from '../updates/UpdateDialog'
import WhatsNewSheet from '../updates/WhatsNew'
import { AccountBlock, useAccountState } from './AccountBlock'
import AppearanceSheet from './AppearanceSheet'
import { keepLanguage } from './appLanguage'
import LanguageSettings, { type AvailableLanguage } from './LanguageSettings'
import { Leaving } from './Leaving'
import PlaybackSettings, { dimLabel, type ToysChoice } from './PlaybackSettings'
import { usePlayback } from './playback'
import { Group, LinkRow, Row } from './rows'
import styles from './Settings.module.css'
import { VersionFooter } from './VersionFooter'

/**
 * Loaded apart from the rest and warmed once this sheet is open, so that a tap finds them ready.
 */
const Account = lazyScreen(() => import('../account/Account'))
const LinkSheet = lazyScreen(() => import('../account/link/LinkSheet'))

/**
 * 'save' and 'login' open the same Account screen, which is told which of the two by its how prop.
 */
type Part = 'save' | 'login' | 'playback' | 'languages' | 'appearance' | 'link' | 'whatsNew'

/** A line that hangs must not hold up a parent who is signed in, or out, already: the rest loads behind. */
const RELOAD_LIMIT_MS = 3_000

type SettingsProps = {
  /**
   * Only handed on to PlaybackSettings, which hides the switch without it.
   */
  toys?: ToysChoice
  /** Another account is open, or none: everything that the app shows is to be loaded anew. */
  onChanged: () => Promise<unknown>
  onChat: () => void
  onPoll: () => void
  onClose: () => void
}

/** Whose the stories are, how they are read, and where help is. */
export default function Settings({ toys, onChanged, onChat, onPoll, onClose }: SettingsProps) {
  // Undefined means the list itself is showing.
  const [part, setPart] = useState<Part>()
  // Takes part in back handling only while a sub-sheet is open; otherwise closing is left to
  // onClose of the list.
  const back = useNestedBack(part !== undefined, () => setPart(undefined))
  const account = useAccountState()
  const { me } = useAuth()
  // Held here rather than in the sheet, because the summary of the playback row needs the same
  // values.
  const playback = usePlayback()
  const storyLangs = useStoryLangs()
  const theme = useTheme()
  const update = useUpdate()
  // What isn't there yet could not take this sheet's place in one turn.
  useEffect(() => void quietly(() => Promise.all([Account.warm(), LinkSheet.warm()])), [])
  // Shared by sign-in, linking and leaving, so that each of them waits no longer than the limit.
  const reload = () => inTime(onChanged(), RELOAD_LIMIT_MS, undefined)

  // Stands after all the hooks on purpose: these early returns would otherwise change the number
  // of hooks between renders, which hooks don't allow.
  switch (part) {
    case 'save':
    case 'login':
      return <Account how={part} onClose={back} onChanged={reload} />
    case 'playback':
      return <PlaybackSettings {...playback} toys={toys} onClose={back} />
    case 'languages':
      return <Languages storyLangs={storyLangs} onClose={back} />
    case 'appearance':
      return <AppearanceSheet onClose={back} />
    case 'link':
      return <LinkSheet onBack={back} onLinked={reload} />
    case 'whatsNew':
      return <WhatsNewSheet onClose={back} />
  }

  const { mode, hdQuality, dim } = playback
  // The first key is put together from the mode, so a new mode needs its own 'st.set.viewShort.'
  // text in the catalogue. The row then shows, for example, the view, "HD" and the delay, joined
  // by dots.
  const reading = [translate(`st.set.viewShort.${mode}`), hdQuality ? 'HD' : 'SD', dimLabel(dim)]
  // Without a site host this is falsy, and the privacy row is left out.
  const privacy = SITE_HOSTS[0] && `https://${SITE_HOSTS[0]}/${siteLang(currentLang)}/privacy`
  // Also decides whether the rating row is there at all.
  const rateLink = storeRateLink()
  // Linking and deletion are offered only when the profile is known and has no babies; an unknown
  // profile must not be taken for one without them. Leaving needs a session, and signing out is
  // withheld when only this device opens the account, since nobody could get back in.
  return (
    <Sheet title={translate('set.title')} wide onClose={onClose}>
      {update && <UpdateCard u={update} />}
      <AccountBlock account={account} onOpen={setPart} />
      <Label text={translate('st.set.secSettings')} />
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
      {!account.hasBabies && !account.isUnknown && (
        <>
          <Label text={translate('st.set.secFamily')} />
          <Group>
            <Row Icon={LinkIcon} label={translate('st.set.link')} onClick={() => setPart('link')} />
          </Group>
        </>
      )}
      <Label text={translate('st.set.secHelp')} />
      <Group>
        <Row
          Icon={NewIcon}
          label={translate('whatsNew.title')}
          news={hasUnseenNews() ? translate('st.whatsNew.unread') : undefined}
          onClick={() => setPart('whatsNew')}
        />
        <Row
          Icon={ChatIcon}
          label={translate('set.bug')}
          news={me?.mail ? translate('msg.unread') : undefined}
          onClick={onChat}
        />
        <Row Icon={PollIcon} label={translate('st.poll.row')} onClick={onPoll} />
        {rateLink && (
          <LinkRow
            Icon={StarIcon}
            label={translate('set.rate')}
            href={rateLink}
            onClick={() => noteRateTap()}
          />
        )}
        {privacy && <LinkRow Icon={LockIcon} label={translate('set.privacy')} href={privacy} />}
      </Group>
      {account.hasSession && (
        <Leaving
          canLogOut={account.opener !== 'device'}
          canDelete={!account.hasBabies && !account.isUnknown}
          onLeft={async () => {
            // The reload is awaited first, so that the sheet doesn't close at once over the
            // stories of the account just left.
            await reload()
            onClose()
          }}
        />
      )}
      <VersionFooter />
    </Sheet>
  )
}

const Label = ({ text }: { text: string }) => <h3 class={classes(controls.label, styles.label)}>{text}</h3>

/**
 * An empty list falls back to the language of the app. Otherwise the first is named and the rest
 * are counted: ['en', 'ru', 'de'] gives the name of 'en' followed by "+2".
 */
function languageSummary([first = currentLang, ...others]: Language[]): string {
  return others.length > 0 ? `${LANGUAGE_NAMES[first]} · +${others.length}` : LANGUAGE_NAMES[first]
}

/**
 * Whatever is neither dark nor light reads as automatic.
 */
function themeSummary(theme: ThemeChoice): string {
  if (theme === 'dark') return translate('set.themeDark')
  return translate(theme === 'light' ? 'set.themeLight' : 'set.themeAuto')
}

/** The languages that have stories are asked for whenever the sheet opens. */
function Languages({ storyLangs, onClose }: { storyLangs: Language[]; onClose: () => void }) {
  // Stays empty until the answer comes; LanguageSettings then offers its fixed list, so the sheet
  // is usable meanwhile.
  const [avail, setAvail] = useState<AvailableLanguage[]>([])
  useEffect(() => {
    // A language stays if it has stories or a play count above zero; a missing play counts as 0.
    // One with 0 stories and play 3 is therefore offered, but without a story count beside it.
    void fetchStoryLangs().then((found) =>
      setAvail(found.filter(({ stories, play = 0 }) => stories > 0 || play > 0)),
    )
  }, [])
  // With no session there is nothing to save to, so the picker gets no save function and goes
  // straight on to its next steps.
  return (
    <LanguageSettings
      storyLangs={storyLangs}
      avail={avail}
      saveAppLang={getToken() ? keepLanguage : undefined}
      onClose={onClose}
    />
  )
}
