/** How an iPhone treats what this page plays. Its browser asks; others decide by themselves. */

import { isRecord } from './outside'

/** Who needs which kind of session now, the latest last. */
const wishes = new Set<{ type: string }>()

/**
 * `playback` sounds in spite of the silent switch and behind a locked screen, but refuses the page a microphone; whoever
 * needs one holds `auto`, which goes first. Answers how to let go.
 */
export function holdAudioSession(type: string): () => void {
  const wish = { type }
  wishes.add(wish)
  tell()
  return () => {
    if (wishes.delete(wish)) tell()
  }
}

function tell() {
  const session: unknown = Reflect.get(navigator, 'audioSession')
  if (!isRecord(session)) return
  const types = [...wishes].map(({ type }) => type)
  session.type = types.includes('auto') ? 'auto' : (types.at(-1) ?? 'auto')
}
