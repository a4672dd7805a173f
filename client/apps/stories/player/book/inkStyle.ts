/** How the words are highlighted and how large they are, as chosen on this device. */

import { savedChoice, savedSwitch } from '../../../../core/platform/store'

export const INK_STYLES = ['soft', 'line', 'pen', 'off'] as const
export type InkStyle = (typeof INK_STYLES)[number]

export const inkStyle = savedChoice('stories.ink', INK_STYLES, 'pen')
export const bigLetters = savedSwitch('stories.big', false)
