/** The drawn icons of the screens that load later, so that the first one doesn't carry them. */

import { Drawing, type IconProps } from './Drawing'
import styles from './icons.module.css'

export {
  GlobeIcon,
  HowIcon,
  LampIcon,
  LockIcon,
  MoonIcon,
  NotesIcon,
  PrevIcon,
  ReadIcon,
  SayIcon,
  ShareIcon,
  SnailIcon,
  SunIcon,
} from './bookIcons'

/**
 * The horizontal stroke is the same as the one in `MinusIcon`, so the bar stays put where one icon
 * takes the place of the other.
 */
export const PlusIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 5v14M5 12h14" />
  </Drawing>
)

export const MinusIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M5 12h14" />
  </Drawing>
)

/**
 * The circle comes after the pin because SVG paints in document order. Its centre is that of the
 * round head: the top at 3.7 plus 6.5 gives 10.2.
 */
export const PlaceIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 20.6c-3.9-3.8-6.5-7-6.5-10.4 0-3.7 2.8-6.5 6.5-6.5s6.5 2.8 6.5 6.5c0 3.4-2.6 6.6-6.5 10.4z" />
    <circle class={styles.lit} cx="12" cy="10.2" r="2.4" />
  </Drawing>
)

/**
 * The two sides mirror each other about x = 12 and come closest halfway down, at 11.1 and 12.9,
 * which leaves a neck 1.8 wide. The lit heap of sand is a path of its own, to take its own class.
 */
export const LengthIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M6.6 3.8h10.8M6.6 20.2h10.8M7.9 3.8c0 4.4 1.3 6.2 3.2 8.2-1.9 2-3.2 3.8-3.2 8.2M16.1 3.8c0 4.4-1.3 6.2-3.2 8.2 1.9 2 3.2 3.8 3.2 8.2" />
    <path class={styles.lit} d="M9.6 19.6c.4-2.1 1.3-3.3 2.4-4 1.1.7 2 1.9 2.4 4z" />
  </Drawing>
)

export const TrashIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M4.7 6.9h14.6M9.3 6.7V4.3h5.4v2.4M6.5 7l.9 11.9c.1.8.6 1.3 1.4 1.3h6.4c.8 0 1.3-.5 1.4-1.3L17.5 7M10.2 10.8l.3 5.7M13.8 10.8l-.3 5.7" />
  </Drawing>
)

/**
 * The exact mirror image of `BackIcon` about x = 12: its 19.6 becomes 4.4, and its tip at 4.6
 * becomes 19.4. Change both together if they are to stay a pair.
 */
export const OnwardIcon = (props: IconProps) => (
  <Drawing {...props} isDirected>
    <path d="M4.4 12H19M13 5.6l6.4 6.4-6.4 6.4" />
  </Drawing>
)

export const UndoIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M8.9 4.9L4.5 9.2l4.5 4.2M4.9 9.3h8.9c3.4 0 5.8 2.2 5.8 5.2s-2.3 5.1-5.6 5.1h-3.2" />
  </Drawing>
)

export const EyeIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M2.8 12.2C5 8.2 8.2 6.2 12 6.2s7 2 9.2 6c-2.2 3.9-5.4 5.8-9.2 5.8s-7-1.9-9.2-5.8z" />
    <circle class={styles.lit} cx="12" cy="12.1" r="2.7" />
  </Drawing>
)

/**
 * Each dot is a stroke only 0.1 long, so its size comes from the width of the stroke. That is why
 * this path sets a `stroke-width` of its own, which takes precedence over an inherited one.
 */
export const MoreIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path stroke-width="2.7" d="M5.4 12.1v.1M12 11.9v.1M18.6 12.1v.1" />
  </Drawing>
)

/**
 * The flap is an open line that starts and ends just inside the envelope, whose sides are at 3.4
 * and 20.7.
 */
export const MailIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M4.9 6h14.3c.9 0 1.5.6 1.5 1.5v9.1c0 .9-.6 1.5-1.5 1.5H4.9c-.9 0-1.5-.6-1.5-1.5V7.5C3.4 6.6 4 6 4.9 6zM4.1 7.6l7.9 5.9 7.9-5.9" />
  </Drawing>
)

/**
 * The sheet behind is left open on purpose of the overlap: it begins at y = 8.2, above the front
 * sheet's top at 8.5, and ends at x = 7.8, left of its side at 8.1. So none of its lines runs
 * across the front sheet.
 */
export const CopyIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M9.6 8.5h8.2c.9 0 1.5.6 1.5 1.5v8.4c0 .9-.6 1.5-1.5 1.5H9.6c-.9 0-1.5-.6-1.5-1.5V10c0-.9.6-1.5 1.5-1.5zM15.7 8.2V5.7c0-.9-.6-1.5-1.5-1.5H6.1c-.9 0-1.5.6-1.5 1.5v8c0 .9.6 1.5 1.5 1.5h1.7" />
  </Drawing>
)

export const NewIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path
      class={styles.lit}
      d="M11.3 4.6c.7 4.6 2.5 6.6 7.6 7.6-5.1 1.1-6.9 3.1-7.6 8-.7-4.9-2.5-6.9-7.6-8 5.1-1 6.9-3 7.6-7.6z"
    />
    <path d="M18.6 3.4v3.2M17 5h3.2" />
  </Drawing>
)

export const ChatIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12.1 4.5c5 0 8.5 2.9 8.5 7s-3.5 7-8.5 7c-1.1 0-2.1-.1-3-.4L4.8 20l1-3.7c-1.5-1.2-2.3-2.9-2.3-4.8 0-4.1 3.6-7 8.6-7z" />
    <path d="M8.7 11.5v.1M12.1 11.4v.1M15.5 11.5v.1" />
  </Drawing>
)

/**
 * Both ticks are the same steps, the second 8.6 lower; only the lines beside them differ in
 * length.
 */
export const PollIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M4.3 7.4l1.7 1.7 3-3.5M12.6 7.5h7.1M4.3 16l1.7 1.7 3-3.5M12.6 16.2h5.5" />
  </Drawing>
)

/**
 * Nine edges are written out and `z` draws the tenth, from (9.5, 8.9) back to the top.
 */
export const StarIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path class={styles.lit} d="M12 3.9l2.5 5 5.6.9-4.1 3.9 1 5.6-5-2.7-5 2.7 1-5.6-4.1-3.9 5.6-.9z" />
  </Drawing>
)

export const PhotoIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M8.3 7l1.3-2.3h4.8L15.7 7h2.9c.9 0 1.5.6 1.5 1.5v9c0 .9-.6 1.5-1.5 1.5H5.4c-.9 0-1.5-.6-1.5-1.5v-9c0-.9.6-1.5 1.5-1.5z" />
    <circle class={styles.lit} cx="12" cy="12.9" r="3.2" />
  </Drawing>
)

/**
 * The outline leaves out its upper right corner: `z` cuts across from (18.3, 8.7) to (13.5, 3.9).
 * The second piece draws the fold into that gap, 4.8 each way.
 */
export const FileIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M13.5 3.9H7.3c-.9 0-1.5.6-1.5 1.5v13.2c0 .9.6 1.5 1.5 1.5h9.5c.9 0 1.5-.6 1.5-1.5V8.7zM13.3 4.1v4.8h4.8M9.1 13h5.8M9.1 16.3h3.7" />
  </Drawing>
)

export const PictureIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M5.4 4.9h13.2c.9 0 1.5.6 1.5 1.5v11.2c0 .9-.6 1.5-1.5 1.5H5.4c-.9 0-1.5-.6-1.5-1.5V6.4c0-.9.6-1.5 1.5-1.5zM4.2 16.4l4.4-4 3.3 3 2.6-2.2 5.3 4" />
    <circle class={styles.lit} cx="15.6" cy="9" r="1.6" />
  </Drawing>
)

/**
 * The crescent is two arcs between the same two points: the long way round with radius 2.9, then
 * back the short way with 2.5. The second arc's end reverses the first one's, 2.4 4.2 against
 * -2.4-4.2, so the shape closes.
 */
export const CoverIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M7.3 4h10.2c.9 0 1.5.6 1.5 1.5v13c0 .9-.6 1.5-1.5 1.5H7.3c-1.3 0-2.3-.9-2.3-2.2V6.2C5 4.9 6 4 7.3 4zM5.1 17.3c.2-1 1-1.6 2.2-1.6H19" />
    <path class={styles.lit} d="M13 6.9a2.9 2.9 0 1 0 2.4 4.2 2.5 2.5 0 0 1-2.4-4.2z" />
  </Drawing>
)

export const ReplyIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M9.7 6.5l-5 4.8 5.1 4.7M5.1 11.3h7.2c4.1 0 6.6 2.2 7.2 6.5" />
  </Drawing>
)

/**
 * The face takes two arcs, since an SVG arc that ends where it starts draws nothing. The first
 * stops at (12.1, 20) and the second returns to the top.
 */
export const ReactIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 4a8 8 0 1 0 .1 16A8 8 0 0 0 12 4zM9.1 10v.1M14.9 10v.1M8.6 13.9c1.8 2.1 5 2.1 6.8 0" />
  </Drawing>
)

export const OutIcon = (props: IconProps) => (
  <Drawing {...props} isDirected>
    <path d="M7.4 16.700L16.500 7.600M9 7.300h7.700v7.600" />
  </Drawing>
)

/**
 * The lower arrow is the upper one after a half turn about (12, 12): 14.1 4.9 becomes 9.9 19.1.
 */
export const WholeIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M14.1 4.9l5.1-.1-.1 5.1M18.8 5.2l-5 5M9.9 19.1l-5.1.1.1-5.1M5.2 18.8l5-5" />
  </Drawing>
)

/** The phone is to be laid on its side. */
export const TurnIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M4.5 18c-.8-.2-1.3-.7-1.3-1.5V4.6c0-.9.6-1.5 1.5-1.5h5.6c.9 0 1.5.6 1.5 1.5v5.2M14.9 4.3c2.8.1 4.5 1.8 4.5 4.6v1M17 7.9l2.4 2.3 2.2-2.5" />
    <path
      class={styles.lit}
      d="M9.2 13h10.2c.9 0 1.5.6 1.5 1.5v4.9c0 .9-.6 1.5-1.5 1.5H9.2c-.9 0-1.5-.6-1.5-1.5v-4.9c0-.9.6-1.5 1.5-1.5z"
    />
  </Drawing>
)

/** A finger is wanted here. */
export const TapIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M9.6 15.2V8.3c0-1 .7-1.7 1.6-1.7s1.6.7 1.6 1.7v4.1l4 .8c1.5.3 2.4 1.4 2.2 2.9l-.4 2.5c-.3 1.5-1.3 2.4-2.9 2.4h-3.1c-1.1 0-1.9-.4-2.6-1.3l-3.3-4.1c-.6-.8-.5-1.7.2-2.2s1.5-.4 2.1.3zM6.9 10.3c-.4-.7-.6-1.4-.6-2.2 0-2.8 2.1-4.9 4.9-4.9s4.9 2.1 4.9 4.9c0 .5-.1 1-.2 1.5" />
  </Drawing>
)
