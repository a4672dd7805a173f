/** How the words are highlighted, as chosen on this device. */

import { readChoice, readSwitch, safeSet, saveSwitch } from '../../../../core/platform/storage'

export const INK_STYLES = ['soft', 'line', 'pen', 'off'] as const
export type InkStyle = (typeof INK_STYLES)[number]

export const readInkStyle = (): InkStyle => readChoice('stories.ink', INK_STYLES) ?? 'pen'
export const saveInkStyle = (style: InkStyle) => safeSet('stories.ink', style)

export const readBigLetters = () => readSwitch('stories.big') === true
export const saveBigLetters = (isBig: boolean) => saveSwitch('stories.big', isBig)
