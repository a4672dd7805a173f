import { inTime } from '../jobs'

/** A start waits for some parts of the phone, as for its store, but a silent one must not keep a family from its stories. */
const LIMIT_MS = 3_000
/** Once one was silent, nobody waits that long again before one answers. */
const NEXT_LIMIT_MS = 500

let isSilent = false

/** What the phone answers, or the other value when that takes too long. */
export async function askPhone<Answer, Other>(
  answer: Promise<Answer>,
  other: Other,
): Promise<Answer | Other> {
  const settled = () => {
    isSilent = false
  }
  answer.then(settled, settled)
  const first = await inTime(
    answer.then((value) => ({ value })),
    isSilent ? NEXT_LIMIT_MS : LIMIT_MS,
    undefined,
  )
  if (first) return first.value
  isSilent = true
  return other
}
