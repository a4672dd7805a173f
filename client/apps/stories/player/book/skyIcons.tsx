/** The two skies that a shared preview can be read under. */

import { Drawing, type IconProps } from '../../../../kit/Drawing'

export const SunIcon = (props: IconProps) => (
  <Drawing {...props}>
    <circle cx="12" cy="12" r="4.1" />
    <path d="M12 3.2v2M12 18.8v2M3.2 12h2M18.8 12h2M5.8 5.9l1.4 1.4M16.8 16.8l1.4 1.4M5.8 18.2l1.4-1.4M16.8 7.2l1.4-1.4" />
  </Drawing>
)

export const MoonIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M19.4 14.6a8 8 0 1 1-9.9-10.1 6.6 6.6 0 0 0 9.9 10.1z" />
  </Drawing>
)
