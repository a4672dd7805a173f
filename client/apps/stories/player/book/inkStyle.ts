/** How the words are highlighted, as chosen on this device. */

import { safeGet, safeSet } from '../../../../core/platform/storage'

export const INK_STYLES = ['soft', 'line', 'pen', 'off'] as const
export type InkStyle = (typeof INK_STYLES)[number]

export const readInkStyle = (): InkStyle =>
  INK_STYLES.find((style) => style === safeGet('stories.ink')) ?? 'pen'
export const saveInkStyle = (style: InkStyle) => safeSet('stories.ink', style)

export const readBigLetters = () => safeGet('stories.big') === '1'
export const saveBigLetters = (isBig: boolean) => safeSet('stories.big', isBig ? '1' : '0')
