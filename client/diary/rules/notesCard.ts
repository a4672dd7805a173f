/** The card that shows a family's latest note on the first screen and on the widget. */

import { commaList } from '../../core/text/locale'
import { diaryText } from '../texts'
import { instantOf } from './records'

type Note = {
  id: string
  text: string
  createdBy: string
  createdAt: string
  /** When each member first read it. */
  seen: Readonly<Record<string, string>>
}

type Family = {
  /** The reader's own id. */
  userId: string
  /** By the id of each member. */
  names: ReadonlyMap<string, string>
  lang: string
  formatTime: (instant: number) => string
}

/** `notes` are those that the reader may see, the newest first. */
export function notesCard(notes: readonly Note[], { userId, names, lang, formatTime }: Family) {
  const say = (key: Parameters<typeof diaryText>[1], values?: Record<string, string>) =>
    diaryText(lang, key, values)
  const nameOf = (id: string) => names.get(id) ?? say('note.someone')
  const timeOf = (time: string) => formatTime(instantOf(time))

  const readersOf = ({ seen }: Note) => {
    const readers = Object.entries(seen).filter(([id]) => id !== userId)
    const reads = readers.map(([id, time]) => `${nameOf(id)} ${timeOf(time)}`)
    const who = commaList(reads, lang)
    return who ? say('note.readBy', { who }) : say('note.unread')
  }

  const received = notes.find(({ createdBy }) => createdBy !== userId)
  const shown = received ?? notes[0]
  const from = received ? nameOf(received.createdBy) : say('note.yours')
  return {
    id: received?.id ?? null,
    head: shown ? `${from} · ${timeOf(shown.createdAt)}` : null,
    text: shown?.text ?? null,
    status: shown && !received ? readersOf(shown) : null,
    alone: [...names.keys()].every((id) => id === userId),
    title: say('note.title'),
    seen: say('note.seen'),
    none: say('note.none'),
    leave: say('note.leave'),
    invite: say('fam.invite'),
    not: say('mama.swapNot'),
  }
}
