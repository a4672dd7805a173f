import { join } from 'node:path'

const ROOM = join(import.meta.dirname, '../client/apps/stories/')
const ENTRY = `${ROOM}entry.tsx`
const START = [`${ROOM}shell/Shell.tsx`, `${ROOM}shell/startApp.ts`]
const STORY_PAGE = `${ROOM}linked/PublicShare.tsx`
const VOICE_PAGE = `${ROOM}voices/VoiceAsk.tsx`
/** What may need parts of the start without the start. */
const LATER = [
  `${ROOM}player/book/BookSheets.tsx`,
  `${ROOM}player/book/EndScreen.tsx`,
  `${ROOM}player/book/SceneSpots.tsx`,
  `${ROOM}shell/phone.ts`,
]

/** @typedef {(id: string) => { importedIds: string[] } | null} ModuleInfo */

/**
 * Names the file for each module that a start loads. The app and the pages that links open share much of their code:
 * left to itself, the bundler would make a file of every small part that some of them share, and a start would ask
 * for twenty of them.
 */
export function pagePartOf() {
  /** @type {((id: string) => string | null) | undefined} */
  let partOf
  return (/** @type {string} */ id, /** @type {{ getModuleInfo: ModuleInfo }} */ bundler) => {
    partOf ??= sortParts((other) => bundler.getModuleInfo(other))
    return partOf(id)
  }
}

/** @param {ModuleInfo} infoOf */
function sortParts(infoOf) {
  const reach = (/** @type {string[]} */ ...roots) => reachedFrom(roots, infoOf)
  const [always, start] = [reach(ENTRY), reach(...START)]
  const [story, voice, later] = [reach(STORY_PAGE), reach(VOICE_PAGE), reach(...LATER)]
  return (/** @type {string} */ id) => {
    if (always.has(id)) return 'entry'
    if (!start.has(id)) return null
    if (story.has(id)) return voice.has(id) ? 'page' : 'story'
    if (voice.has(id)) return 'voice'
    return later.has(id) ? 'base' : 'start'
  }
}

/** @param {string[]} roots @param {ModuleInfo} infoOf */
function reachedFrom(roots, infoOf) {
  const reached = new Set(roots)
  for (const id of reached) for (const next of infoOf(id)?.importedIds ?? []) reached.add(next)
  return reached
}
