import { TapHint } from '../book/SpotHints'
import { type Point, pointStyle } from './geometry'

/** Shows where a finger is wanted; it can't be touched itself. */
export const TapMark = ({ at }: { at: Point }) => (
  <span style={{ ...pointStyle(at), position: 'absolute', zIndex: 3, pointerEvents: 'none' }}>
    <TapHint />
  </span>
)
