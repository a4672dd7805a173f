/** The drawn set, as far as the first screen and the linked pages show it. The others are in `moreIcons.tsx`. */

import { Drawing, type IconProps } from './Drawing'
import styles from './icons.module.css'

export {
  AdultIcon,
  AgainIcon,
  ChildIcon,
  ColorIcon,
  DownIcon,
  LibraryIcon,
  PersonIcon,
  PetIcon,
  SearchIcon,
  SettingsIcon,
  StoriesIcon,
  TellerIcon,
  ToyIcon,
  ToysIcon,
  WorldIcon,
} from './tabIcons'

/**
 * One closed outline, filled through `styles.solid`. After the first point the steps are relative,
 * so a change to one moves the whole rest; `z` then draws the straight left edge from (7.6, 17.8)
 * back up to (7.6, 5.7).
 */
export const PlayIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path
      class={styles.solid}
      d="M7.6 5.7c0-1.5 1.6-2.4 2.9-1.6l9 5.9c1.2.8 1.2 2.5 0 3.3l-9 6.1c-1.3.9-2.9 0-2.9-1.6z"
    />
  </Drawing>
)

/**
 * Both bars sit in one path and repeat the same steps from another start: 8.7 and 15.4, so the
 * second is the first moved by 6.7. An edit to one bar has to be made in the other too.
 */
export const PauseIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path
      class={styles.solid}
      d="M8.7 4.6c1.2 0 2 .8 2 2v10.9c0 1.2-.8 2-2 2s-2.1-.8-2.1-2V6.6c0-1.2.9-2 2.1-2zM15.4 4.6c1.2 0 2 .8 2 2v10.9c0 1.2-.8 2-2 2s-2.1-.8-2.1-2V6.6c0-1.2.9-2 2.1-2z"
    />
  </Drawing>
)

/**
 * `isDirected` comes after the spread, so a caller's props can't switch it off. The two strokes
 * meet at y = 12, with the tip at 4.6, just past the end of the shaft at 5.
 */
export const BackIcon = (props: IconProps) => (
  <Drawing {...props} isDirected>
    <path d="M19.6 12H5M11 5.6L4.6 12l6.4 6.4" />
  </Drawing>
)

export const NextIcon = (props: IconProps) => (
  <Drawing {...props} isDirected>
    <path d="M9.4 5.2L16 12l-6.6 6.8" />
  </Drawing>
)

export const CloseIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M6.3 6.3l11.4 11.4M17.7 6.3L6.3 17.7" />
  </Drawing>
)

export const CheckIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M5 12.8l4.6 4.4L19.2 7" />
  </Drawing>
)

/**
 * The big spark has a path of its own because a class holds for a whole path, and only this shape
 * takes `styles.lit`. Each small spark is two strokes with a common middle, the left one at (7.3,
 * 6.3).
 */
export const WandIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M4.4 19.9l8.7-8.9" />
    <path
      class={styles.lit}
      d="M16.3 2.9c.4 2.7 1.3 3.7 4.2 4.3-2.9.6-3.8 1.7-4.2 4.4-.4-2.7-1.4-3.8-4.2-4.4 2.8-.6 3.8-1.6 4.2-4.3z"
    />
    <path d="M7.3 5v2.6M6 6.3h2.6M18.7 14.8v2.2M17.6 15.9h2.2" />
  </Drawing>
)

export const HeartIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path
      class={styles.lit}
      d="M12 20C6.9 16.5 3.6 13.3 3.6 9.3 3.6 6.7 5.5 4.8 8 4.8c1.7 0 3.2.9 4 2.5.8-1.6 2.3-2.5 4-2.5 2.5 0 4.4 1.9 4.4 4.5 0 4-3.3 7.2-8.4 10.7z"
    />
  </Drawing>
)

/**
 * The stem starts at (12, 17.4), which is where the curve of the holder reaches its lowest point:
 * 5.8 + 6.2 and 11.4 + 6. Moving the holder means moving the stem.
 */
export const MicIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path class={styles.lit} d="M12 3.4c1.7 0 3 1.3 3 3v5c0 1.7-1.3 3-3 3s-3-1.3-3-3v-5c0-1.7 1.3-3 3-3z" />
    <path d="M5.8 11.4c.2 3.5 2.8 6 6.2 6s6-2.5 6.2-6M12 17.4v3.2" />
  </Drawing>
)

export const DownloadIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M12 4v10.6M7.4 10.3l4.6 4.5 4.6-4.5M4.8 19.7h14.4" />
  </Drawing>
)

export const AttachIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M19.2 11.3l-7 7c-1.9 1.9-4.8 2-6.6.3s-1.7-4.6.2-6.5l7.3-7.2c1.3-1.3 3.3-1.4 4.5-.2s1.2 3.2-.1 4.5L10.4 16c-.7.7-1.7.7-2.3.1s-.6-1.6.1-2.3l6.1-6" />
  </Drawing>
)

/**
 * The second link is the first after a half turn: every relative step has its sign reversed, as
 * `l3.7-3.7` becomes `l-3.7 3.7`. Both must change together to stay a pair.
 */
export const LinkIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M10 13.8c1.4 1.5 3.5 1.5 5 .1l3.7-3.7c1.4-1.4 1.5-3.5.1-4.9s-3.5-1.3-4.9.1l-1.6 1.5M14 10.3c-1.4-1.5-3.5-1.5-5-.1l-3.7 3.7c-1.4 1.4-1.5 3.5-.1 4.9s3.5 1.3 4.9-.1l1.6-1.5" />
  </Drawing>
)

export const StopIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path
      class={styles.solid}
      d="M7.8 5.6h8.3c1.4 0 2.3.9 2.3 2.2v8.3c0 1.4-.9 2.3-2.3 2.3H7.8c-1.4 0-2.2-.9-2.2-2.3V7.8c0-1.3.8-2.2 2.2-2.2z"
    />
  </Drawing>
)
