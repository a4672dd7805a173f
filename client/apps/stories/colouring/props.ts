import type { Drawing } from '../../../../shared/stories/records'
import type { ColoringSource } from './sources'

export type ColoringProps = {
  pages: ColoringSource[]
  /** Further pictures that are on their way. */
  more?: Promise<ColoringSource[]>
  /** A drawing to go on with. */
  drawing?: Drawing
  age: number
  ages: number[]
  onClose: () => void
  /** Called whenever the service has a drawing's news. */
  onSaved: () => void
}
