import type { CastMember } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Face } from '../../../kit/Face'
import { MicIcon } from '../../../kit/icons'
import { LengthIcon, PlusIcon } from '../../../kit/moreIcons'
import { heroLabel } from '../content/kids'
import { roleLabel } from '../content/memberLabels'
import { askable } from '../content/vocabulary'
import type { WorldTabProps } from './props'
import styles from './VoiceList.module.css'

type VoiceListProps = Pick<WorldTabProps, 'cast' | 'onVoice'>

/** The family's own voices: those that are kept, those that are awaited, and those still to be asked for. */
export const VoiceList = ({ cast, onVoice }: VoiceListProps) => (
  <div class={styles.voices}>
    <p>{translate('st.voices.lead')}</p>
    {cast.filter(hasVoice).map((member) => {
      const role = roleLabel(member)
      return (
        <button
          key={member.id}
          type="button"
          class={classes(controls.option, controls.onPage, styles.voice)}
          onClick={() => onVoice(member)}
        >
          <Face c={member} size="lg" />
          <span class={classes(controls.words, styles.words)}>
            <b>{heroLabel(member) || role}</b>
            {member.name && role !== member.name && <small>{role}</small>}
          </span>
          <VoiceState member={member} />
        </button>
      )
    })}
    <button type="button" class={classes(controls.option, styles.more)} onClick={() => onVoice()}>
      <PlusIcon />
      {translate('st.voices.add')}
    </button>
  </div>
)

const hasVoice = (member: CastMember) => member.sample || askable(member)

function VoiceState({ member: { sample, asked } }: { member: CastMember }) {
  if (sample) {
    return (
      <span class={classes(styles.state, controls.mint)}>
        <MicIcon />
        {translate('st.world.ownVoice')}
      </span>
    )
  }
  return (
    <span class={classes(styles.state, asked ? controls.sun : controls.peach)}>
      {asked ? <LengthIcon /> : <MicIcon />}
      {translate(asked ? 'st.voices.asked' : 'st.world.record')}
    </span>
  )
}
