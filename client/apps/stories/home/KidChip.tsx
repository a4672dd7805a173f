import type { CastMember } from '../../../../shared/stories/records'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import { Face } from '../../../kit/Face'
import { DownIcon } from '../../../kit/icons'
import { ageBesideName, heroLabel, kidAgeText } from '../content/kids'
import styles from './KidChip.module.css'

const MOST_FACES = 3

type KidChipProps = {
  kids: CastMember[]
  child?: CastMember
  /** The kid whose stories are shown; none for all kids. */
  who: string | null
  /** Stands in for the age of a kid without a birth date. */
  years: number
  onAge: () => void
  onPick: () => void
}

/** For whom the stories are; with several kids, the way to choose. */
export function KidChip({ kids, child, who, years, onAge, onPick }: KidChipProps) {
  if (kids.length < 2) {
    const age = ageOf(child, years)
    const name = child?.name ?? ''
    const text = name ? translate('a11y.beside', { name, more: age }) : age
    return (
      <button type="button" class={styles.kid} onClick={onAge}>
        {child?.portrait && <Face c={child} class={styles.face} />}
        <span class={styles.who}>
          {name && <bdi class={styles.name}>{name}</bdi>}
          <span class={name && styles.age}>{text.slice(name.length)}</span>
        </span>
      </button>
    )
  }
  const chosen = kids.find((kid) => kid.id === who)
  const name = chosen ? heroLabel(chosen) : translate('st.who.all')
  return (
    <button
      type="button"
      class={styles.kid}
      aria-haspopup="dialog"
      aria-label={translate('st.who.now', { name })}
      onClick={onPick}
    >
      <Faces kids={chosen ? [chosen] : kids} />
      <span class={classes(styles.name, !chosen && styles.all)}>{name}</span>
      <DownIcon class={styles.down} />
    </button>
  )
}

function ageOf(child: CastMember | undefined, years: number): string {
  if (!child?.name) return child?.born ? kidAgeText(child.born) : translatePlural('vac.age.years', years)
  return child.born ? ageBesideName(child.born) : translatePlural('st.kid.besideName', years)
}

/** The portraits of up to three kids, each over the edge of the one before. */
export function Faces({ kids }: { kids: readonly CastMember[] }) {
  const drawn = kids.filter((kid) => kid.portrait).slice(0, MOST_FACES)
  if (drawn.length === 0) return null
  return (
    <span class={styles.faces}>
      {drawn.map((kid) => (
        <Face key={kid.id} c={kid} class={styles.face} />
      ))}
    </span>
  )
}
