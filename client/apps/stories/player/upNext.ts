/** The cards of what comes next. */

import type { LibraryStory, SeriesPart, Story } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { nextPartId } from '../content/heard'
import type { UpNext } from './book/props'
import type { Evening } from './evening'

export type OpenStory = (id: string, title: string, isAutomatic: boolean) => void

/** The next story of the evening, at its first part that wasn't heard. */
export function storyCard(evening: Evening, open: OpenStory): UpNext | null {
  // The count is that of the story to come: with one finished and a limit of three, the card shows
  // 2 of 3. A limit of zero shows none.
  const { next, finished, limit } = evening
  if (!next) return null
  const openPart = (isAutomatic: boolean) => {
    // The part is looked up when the card is opened, not when it is made. If the id isn't among
    // the parts, the title of the whole story is used.
    const id = nextPartId(next)
    const part = next.series?.parts.find((one) => one.id === id)
    open(id, part?.title ?? next.title, isAutomatic)
  }
  return {
    title: next.title,
    ...picturesOf(next),
    meta: translate('st.min', { n: next.minutes }),
    count: limit > 0 ? { k: finished + 1, n: limit } : null,
    onOpen: () => openPart(false),
    onAutoOpen: () => openPart(true),
  }
}

/** What follows under the night light: the series goes on before another story begins. */
export function nightCard(story: Story, evening: Evening, open: OpenStory): UpNext | null {
  // Once enough is set there is no card at all, not even for a next part.
  if (evening.enough !== undefined) return null
  const { nextPart } = evening
  return nextPart ? partCard(story, nextPart, open) : storyCard(evening, open)
}

function partCard(story: Story, part: SeriesPart, open: OpenStory): UpNext {
  // After part 2 the card says 3.
  const number = (story.series?.part ?? 0) + 1
  return {
    label: translate('st.series.onward'),
    title: `${translate('st.series.part', { n: number })} · ${part.title}`,
    ...picturesOf(story),
    meta: translate('st.min', { n: part.minutes }),
    count: null,
    // Passes true even for a tap, unlike the card of another story, which tells the two apart.
    onOpen: () => open(part.id, part.title, true),
  }
}

const picturesOf = ({ cover, id, art, anim }: Story | LibraryStory) => ({ cover: cover ?? id, art, anim })
