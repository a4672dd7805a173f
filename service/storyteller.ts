import type { CastMember, OwnStory, Segment } from '../shared/stories/records.ts'
import { withSizes } from './pictures.ts'
import { recordsIn } from './records.ts'

type Tale = {
  title: string
  art: string
  scenes: { art: string; lines: ['narrator' | 'hero', string][] }[]
}
type Telling = {
  /** The hero of a family that has named none. */
  nameless: string
  wish: string
  companions: string
  place: string
  tales: Tale[]
}

const tellings = recordsIn<Record<string, Telling>>('.')

type Wishes = {
  lang: string
  age: number
  minutes: number
  heroes: CastMember[]
  place?: CastMember
  /** What the family wants to hear about. */
  wish?: string
  /** How many stories the family has: each new one is another tale. */
  told: number
}

/** Writes the family's heroes and wish into one of the ready tales. Their texts fit their pictures. */
export async function tellStory(wishes: Wishes): Promise<OwnStory> {
  const all = (await tellings('made')) ?? {}
  const lang = all[wishes.lang] ? wishes.lang : 'en'
  const telling = all[lang]
  const tale = telling?.tales[wishes.told % telling.tales.length]
  if (!telling || !tale) throw new Error('No tale to tell')

  const [hero, ...others] = wishes.heroes
  const names: Record<string, string> = {
    hero: hero?.name || telling.nameless,
    wish: wishes.wish?.replace(/[.!?…\s]+$/, '') || telling.wish,
    names: others.map((other) => other.name).join(', '),
    place: wishes.place?.name ?? '',
  }
  const fill = (text: string) => text.replace(/\{(\w+)\}/g, (_, name: string) => names[name] ?? '')

  const planned = scenesFor(wishes.minutes)
  const told = [...tale.scenes.slice(0, planned - 1), ...tale.scenes.slice(-1)]
  const segments: Segment[] = []
  const scenes = told.map(({ art, lines }, index) => {
    const at = segments.length
    for (const [speaker, text] of lines) {
      segments.push({ speaker: speaker === 'hero' && hero ? hero.id : 'narrator', text: fill(text) })
    }
    if (index === 0 && others.length) segments.push({ speaker: 'narrator', text: fill(telling.companions) })
    if (index === 0 && wishes.place) segments.push({ speaker: 'narrator', text: fill(telling.place) })
    return { at, art }
  })

  return withSizes({
    id: crypto.randomUUID(),
    mine: true,
    createdAt: '',
    title: fill(tale.title),
    summary: segments[0]?.text,
    minutes: wishes.minutes,
    age: wishes.age,
    lang,
    art: tale.art,
    planned,
    cast: [...wishes.heroes, ...(wishes.place ? [wishes.place] : [])].map(({ id, kind, name }) => ({
      id,
      kind,
      name,
    })),
    segments,
    scenes: await Promise.all(scenes.map(withSizes)),
  })
}

/** Two pictures for a short story, four for a long one. */
const scenesFor = (minutes: number) => (minutes <= 3 ? 2 : minutes <= 5 ? 3 : 4)
