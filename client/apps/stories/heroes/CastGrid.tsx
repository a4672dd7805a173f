/*
 * Draws the heroes or the places of a family as a grid of buttons, closed by one that adds
 * another. A press on a member hands the whole record to `onCard`, while the last button hands
 * over just the kind, without an id. Each portrait is built in layers: a coloured ground, a patch
 * with a mark, the picture over it if there is one, and for heroes a sign about their voice.
 */
import type { ComponentChildren } from 'preact'
import type { CastMember } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { hideBrokenImage, initialOf, ROLE_COLORS, ROLE_ICONS } from '../../../kit/Face'
import { FitText } from '../../../kit/FitText'
import { MicIcon } from '../../../kit/icons'
import lamplight from '../../../kit/lamplight.module.css'
import { LengthIcon, PictureIcon, PlaceIcon, PlusIcon } from '../../../kit/moreIcons'
import { placeholderLook } from '../art/placeholder'
import { portraitJobs } from '../content/cast'
import { heroLabel } from '../content/kids'
import { portraitUrl } from '../content/links'
import { memberLine } from '../content/memberLabels'
import styles from './CastGrid.module.css'
import type { WorldTabProps } from './props'

const NAME_MIN_PX = 11
/**
 * Unlike an ordinary space it isn't collapsed, so an empty name or line keeps its height and the
 * card its shape.
 */
const NO_BREAK_SPACE = '\u00a0'

type CastGridProps = Pick<WorldTabProps, 'onCard'> & { members: CastMember[]; kind: CastMember['kind'] }

/** The members of one kind, and the way to a new one. */
export const CastGrid = ({ members, kind, onCard }: CastGridProps) => (
  <div class={styles.cast}>
    {members.map((member) => (
      <button key={member.id} type="button" class={styles.member} onClick={() => onCard(member)}>
        <Portrait member={member} />
        <FitText min={NAME_MIN_PX} class={styles.name}>
          {heroLabel(member) || NO_BREAK_SPACE}
        </FitText>
        <small>{memberLine(member) || NO_BREAK_SPACE}</small>
      </button>
    ))}
    <button type="button" class={styles.more} onClick={() => onCard({ kind })}>
      <PlusIcon />
      {translate(kind === 'place' ? 'st.world.addPlace' : 'st.world.addHero')}
    </button>
  </div>
)

function Portrait({ member }: { member: CastMember }) {
  // Only places use this look, which is derived from the id; heroes take their colour from the
  // role, with `other` standing in for a missing one.
  const look = placeholderLook(member.id)
  const isPlace = member.kind === 'place'
  // The address is also the key of the image, so a changed picture gets a fresh element and not
  // the one that `hideBrokenImage` may have dealt with. The patch is rendered in any case, so it
  // can show when the image fails.
  const picture = portraitUrl(member)
  return (
    <span
      class={classes(
        controls.cut,
        styles.cut,
        !isPlace && lamplight.face,
        !isPlace && ROLE_COLORS[member.role ?? 'other'],
      )}
      style={isPlace ? { backgroundImage: look.backgroundImage, color: look.thread } : undefined}
    >
      <span class={classes(controls.sewn, styles.patch)}>{markOf(member)}</span>
      {picture && <img key={picture} src={picture} alt="" draggable={false} onError={hideBrokenImage} />}
      {!isPlace && <VoiceMark member={member} />}
    </span>
  )
}

/** What stands on the patch while there is no portrait. */
function markOf(member: CastMember): ComponentChildren {
  // A running job comes first, for places as well as heroes. After that a place gets its icon, a
  // hero the icon of the role, and a role without an icon leaves the initial of the label.
  if (portraitJobs.has(member.id)) {
    return (
      <span class={styles.drawing} role="img" aria-label={translate('st.card.drawing')}>
        <PictureIcon />
      </span>
    )
  }
  if (member.kind === 'place') return <PlaceIcon />
  const Icon = ROLE_ICONS[member.role ?? '']
  if (Icon) return <Icon />
  return <span class={styles.initial}>{initialOf(heroLabel(member))}</span>
}

/** A voice that is kept, or that somebody was asked for. */
function VoiceMark({ member: { sample, asked } }: { member: CastMember }) {
  // A kept sample outranks a request: with both set, the microphone shows and not the waiting
  // sign.
  if (!sample && !asked) return null
  return (
    <span
      class={classes(styles.voice, sample ? controls.mint : controls.sun)}
      role="img"
      aria-label={translate(sample ? 'st.world.ownVoice' : 'st.voices.asked')}
    >
      {sample ? <MicIcon /> : <LengthIcon />}
    </span>
  )
}
