import type { CastMember } from '../../shared/stories/records'
import { intlLocale } from '../core/text/catalogue'
import { classes } from './classes'
import controls from './controls.module.css'
import styles from './Face.module.css'
import { AdultIcon, ChildIcon, MicIcon, PersonIcon, PetIcon, TellerIcon, ToyIcon } from './icons'
import { portraits } from './portraits'

export type FaceMember = Pick<CastMember, 'id' | 'name'> & Partial<CastMember>

/** The hue of a role's patch, as a class. */
export const ROLE_COLORS: Readonly<Record<string, string | undefined>> = {
  girl: controls.lav,
  sister: controls.lav,
  boy: controls.sky,
  brother: controls.sky,
  mom: controls.mint,
  dad: controls.sun,
  grandma: controls.peach,
  grandpa: controls.peach,
  pet: controls.sun,
  toy: controls.lav,
  other: controls.mint,
}

/** What is drawn for a role; `other` shows the name's first letter. */
export const ROLE_ICONS: Readonly<Record<string, typeof PersonIcon | undefined>> = {
  girl: ChildIcon,
  sister: ChildIcon,
  boy: ChildIcon,
  brother: ChildIcon,
  mom: AdultIcon,
  dad: AdultIcon,
  grandma: AdultIcon,
  grandpa: AdultIcon,
  pet: PetIcon,
  toy: ToyIcon,
}

type FaceProps = {
  c: FaceMember | 'narrator'
  size?: 'sm' | 'md' | 'lg' | 'xl'
  ring?: boolean
  /** Another picture than the member's own; null for none. */
  src?: string | null
  class?: string
}

/** The round face of a story character: the portrait, or the role's patch where there is none. */
export function Face({ c, size = 'md', ring, src, class: look }: FaceProps) {
  const member = c === 'narrator' ? undefined : c
  const role = member?.role ?? ''
  const Icon = c === 'narrator' ? TellerIcon : (ROLE_ICONS[role] ?? PersonIcon)
  const picture = src === undefined && member?.id ? portraits.urlOf(member) : src
  return (
    <span
      class={classes(
        styles.face,
        styles[size],
        ROLE_COLORS[role] ?? controls.softPeach,
        ring && styles.ring,
        look,
      )}
      aria-hidden="true"
    >
      {member && role === 'other' ? initialOf(member.name) : <Icon />}
      {picture && <img key={picture} src={picture} alt="" draggable={false} onError={hideBrokenImage} />}
      {member?.sample && size !== 'sm' && (
        <span class={styles.voice}>
          <MicIcon />
        </span>
      )}
    </span>
  )
}

/** What stands for a name where there is no picture. */
export function initialOf(name: string): string {
  const [first = ''] = name.trim()
  return first.toLocaleUpperCase(intlLocale)
}

/** What stands behind the picture is better than the browser's mark of a broken one. */
export const hideBrokenImage = ({ currentTarget }: { currentTarget: HTMLImageElement }) => {
  currentTarget.style.display = 'none'
}
