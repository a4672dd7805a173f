import type { StageKind } from '../../content/gameBoxes'

/** A scene whose game isn't known here is only looked at. */
export const canPlay = (kind: StageKind): boolean => kind === 'who'
