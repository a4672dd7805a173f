/*
 * Drives `keeper` with stores that fail on cue, to see which callers of `kept` hear of a refusal
 * when several saves and retries overlap.
 */
import { expect, it, vi } from 'vitest'
import { pause } from '../platform/jobs'

vi.stubGlobal('localStorage', { getItem: () => null, setItem() {}, removeItem() {} })
const { keeper } = await import('./keeping')

it('tells of each change whether it is kept, whatever becomes of the others', async () => {
  let hasRoom = true
  const write = async () => {
    await pause(5)
    if (!hasRoom) throw new Error('Full')
  }
  const { save, kept } = keeper({ write, refused() {} })
  const outcome = (name: string) => {
    save(name)
    return kept((each) => each === name).then(
      () => `${name} is kept`,
      () => `${name} is refused`,
    )
  }
  const early = outcome('early')
  await pause(1)
  const late = outcome('late')
  await early
  // `write` looks at this only after its 5 ms, so the write of “late” is refused.
  hasRoom = false
  // Somebody else tries again at the same time.
  const others = [1, 2, 3].map(() => kept(() => true).catch(() => {}))
  expect(await Promise.all([early, late])).toEqual(['early is kept', 'late is refused'])
  await Promise.all(others)
})

it('a change is kept once the store has held it, whatever it refuses later', async () => {
  let writes = 0
  const keeping = keeper({
    async write() {
      writes++
      if (writes !== 2) throw new Error('No room')
      keeping.save('later')
    },
    refused() {},
    kept() {},
  })
  keeping.save('own')
  const kept = keeping.kept(() => true)
  keeping.save('another')
  // The second write held two saves and this call waits for one, so its own failing retry doesn't
  // count; “later” is the third save and is refused.
  await kept
  await expect(keeping.kept(() => true)).rejects.toThrow('No room')
})
