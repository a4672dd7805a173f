/** Who and what lives in a family's stories: heroes, places, voices. */

import { useState } from 'preact/hooks'
import { useAuth } from '../../../core/session/profile'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { ROLE_COLORS, ROLE_ICONS } from '../../../kit/Face'
import { useSeen } from '../../../kit/Failure'
import { PlaceIcon } from '../../../kit/moreIcons'
import { Segmented } from '../../../kit/Segmented'
import { TabHead } from '../../../kit/TabHead'
import tab from '../../../kit/tab.module.css'
import { importKidsFromDiary } from '../content/cast'
import { storyErrorText } from '../content/errorText'
import { CastGrid } from './CastGrid'
import type { WorldTabProps } from './props'
import { VoiceList } from './VoiceList'
import styles from './WorldTab.module.css'

/** What is offered to a family without heroes, and without places. */
const HERO_QUICK_ADD = (['girl', 'boy', 'mom', 'dad', 'pet', 'toy'] as const).map((role) => ({
  role,
  label: `st.role.${role}` as const,
  Icon: ROLE_ICONS[role],
  color: ROLE_COLORS[role],
}))
const PLACE_QUICK_ADD = ['st.spot.out', 'st.spot.yard', 'st.spot.granny', 'st.theme.kindergarten'] as const

type Section = 'hero' | 'place' | 'voice'

export default function WorldTab(props: WorldTabProps) {
  const { cast, wait, inTopbar, onCard, onVoice, onSettings, onChanged } = props
  const [section, setSection] = useState<Section>('hero')
  const diary = useDiaryImport(onChanged)
  const hasDiaryKids = Boolean(useAuth().me?.babies.length)
  const members = cast.filter(({ kind }) => kind === section)
  const outcome = useSeen<HTMLParagraphElement>(diary.message)

  return (
    <main class={classes(tab.page, styles.world)}>
      <TabHead title={translate('st.tab.world')} inTopbar={inTopbar} onSettings={onSettings} />
      {wait || (
        <>
          <Segmented<Section>
            class={styles.sections}
            value={section}
            items={[
              ['hero', translate('st.world.heroes')],
              ['place', translate('st.world.places')],
              ['voice', translate('st.voices.tab')],
            ]}
            label={translate('st.tab.world')}
            onChange={setSection}
          />
          {section === 'voice' && <VoiceList cast={cast} onVoice={onVoice} />}
          {section !== 'voice' && members.length > 0 && (
            <CastGrid members={members} kind={section} onCard={onCard} />
          )}
          {section === 'hero' && members.length === 0 && <FirstHeroes onCard={onCard} />}
          {section === 'place' && members.length === 0 && <FirstPlaces onCard={onCard} />}
          {section === 'hero' && hasDiaryKids && (
            <button type="button" class={controls.calm} disabled={diary.isBusy} onClick={diary.take}>
              {translate('st.world.takeDiary')}
            </button>
          )}
          {diary.message && (
            <p ref={outcome} class={styles.message} role="status">
              {diary.message}
            </p>
          )}
        </>
      )}
    </main>
  )
}

/** Copies the children of the family's diary into its stories. */
function useDiaryImport(onChanged: () => Promise<void>) {
  const [isBusy, setBusy] = useState(false)
  const [message, setMessage] = useState('')

  async function take() {
    setBusy(true)
    setMessage('')
    try {
      const { added = 0 } = await importKidsFromDiary()
      setMessage(added > 0 ? translatePlural('st.world.taken', added) : translate('st.world.takenNone'))
      await onChanged()
    } catch (error) {
      setMessage(storyErrorText(error))
    } finally {
      setBusy(false)
    }
  }
  return { isBusy, message, take }
}

type FirstProps = Pick<WorldTabProps, 'onCard'>

const FirstHeroes = ({ onCard }: FirstProps) => (
  <section class={classes(controls.card, styles.first)}>
    <h2>{translate('st.world.askHeroes')}</h2>
    <p>{translate('st.world.emptyHeroes')}</p>
    <div class={styles.roles}>
      {HERO_QUICK_ADD.map(({ role, label, Icon, color }) => (
        <button key={role} type="button" onClick={() => onCard({ kind: 'hero', role })}>
          <span class={color}>{Icon && <Icon />}</span>
          {translate(label)}
        </button>
      ))}
    </div>
  </section>
)

const FirstPlaces = ({ onCard }: FirstProps) => (
  <section class={classes(controls.card, styles.first)}>
    <h2>{translate('st.world.askPlaces')}</h2>
    <p>{translate('st.world.emptyPlaces')}</p>
    <div class={styles.spots}>
      {PLACE_QUICK_ADD.map((key) => (
        <button key={key} type="button" onClick={() => onCard({ kind: 'place', name: translate(key) })}>
          <PlaceIcon />
          {translate(key)}
        </button>
      ))}
    </div>
  </section>
)
