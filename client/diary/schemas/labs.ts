/** The results of a laboratory, copied from its report. */

import * as z from 'zod/mini'
import { list, storedId, text } from './fields'

const labValue = z.object({
  key: z.nullish(z.string().check(z.maxLength(20))),
  name: text(1, 60),
  /** As the report writes it. */
  v: text(1, 30),
  unit: z.nullish(text(0, 20)),
  /** The laboratory's own range. */
  lo: z.nullish(z.number()),
  hi: z.nullish(z.number()),
})

export const labResult = z.object({
  /** Which test it was. */
  kind: text(1, 20),
  name: text(1, 80),
  values: list(labValue, 40),
  note: z.nullish(text(0, 1_000)),
  photoId: z.nullish(storedId),
})
