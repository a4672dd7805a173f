import { expect, test } from 'vitest'
import { keeper } from './keeping'

test('a change is kept once the store has held it, whatever it refuses later', async () => {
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
  await kept
  await expect(keeping.kept(() => true)).rejects.toThrow('No room')
})
