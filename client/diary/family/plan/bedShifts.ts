/** When a parent wants the next sleep to begin, by the id of the sleep before it. */

import { parseJson, recordOf } from '../../../core/platform/outside'
import { safeGet } from '../../../core/platform/storage'
import { onFamilyLeft } from '../familyWork'

const BED_SHIFT = 'nuvika.bedShift'

type BedShifts = ReadonlyMap<string, { at: number }>

let known: BedShifts | undefined
onFamilyLeft(() => {
  known = undefined
})

/** Read once in the life of the page. */
export function bedShifts(): BedShifts {
  known ??= new Map(
    Object.entries(recordOf(parseJson(safeGet(BED_SHIFT)))).flatMap(([sleepId, shift]) => {
      const { at } = recordOf(shift)
      const instant = typeof at === 'string' ? Date.parse(at) : at
      return typeof instant === 'number' && Number.isFinite(instant) ? [[sleepId, { at: instant }]] : []
    }),
  )
  return known
}
