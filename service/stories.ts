/*
 * Lists, writes and narrates stories. A new story is written whole and stored with a count of
 * looks; requests for it or for the list raise the count, and `asItStands` cuts the story down to
 * what the count allows, so it is the asking that brings pictures and narrations forward.
 * Narrations are kept apart from the stories, by story id, because library stories can have them
 * too.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import type { OwnStory, Story } from '../shared/stories/records.ts'
import { bodyOf, done, notFound, Refusal } from './answers.ts'
import type { Family, MadeStory } from './families.ts'
import { sendFile } from './files.ts'
import { libraryStory } from './library.ts'
import { newOrder, soundOf, trackAsItStands } from './narrations.ts'
import type { Desk } from './service.ts'
import { tellStory } from './storyteller.ts'
import { withWaiting } from './worlds.ts'

/** Stories as a family sees them: those of the library, its own ones, and the narrations it orders. */
export function storyRoutes({ families, faults, now, make }: Desk) {
  const routes = new Hono()
  const ownStory = (id: string) => families.all().flatMap((family) => wholeStory(family, id) ?? [])[0]

  routes.get('/', (c) => {
    const family = families.signedIn(c.req.raw)
    for (const { story } of family.stories) lookAt(family, story.id)
    return c.json(family.stories.map((made) => asItStands(family, made)))
  })

  routes.post('/', async (c) => {
    const family = families.signedIn(c.req.raw)
    const order = await bodyOf(c, ORDER)
    refuseUnsafe(`${order.theme ?? ''} ${order.wish ?? ''}`)
    // Nothing is awaited between this check and the mark below, so two orders at once cannot both
    // get through. A bad body or wish is refused earlier and leaves no mark that would block later
    // orders.
    if (family.writing) throw new Refusal(409, 'Another story is being written', { code: 'stories.busy' })

    const writing = { home: family }
    family.writing = writing
    await make()
    // The phone may have signed in elsewhere in the meantime, and taken everything along.
    const { home } = writing
    // Clears only its own mark: the family that the story comes home to may have another one under
    // way.
    if (home.writing === writing) home.writing = undefined
    const fails = faults.spoils('/stories')
    // An empty wish gives way to the theme, and heroes that are not in the cast are dropped
    // without an error. `told` counts the stories before this one is added.
    const story: OwnStory = {
      ...(await tellStory({
        ...order,
        wish: order.wish || order.theme || undefined,
        heroes: order.heroes.flatMap((id) => home.cast.find((member) => member.id === id) ?? []),
        place: home.cast.find((member) => member.id === order.place),
        told: home.stories.length,
      })),
      createdAt: new Date(now()).toISOString(),
      ...(order.prev && { prevId: order.prev }),
    }
    // With no looks yet, the answer below carries the text but neither cover nor scenes. The first
    // narration is ordered with the same `fails` as the pictures.
    const made = { story, looks: 0, fails }
    home.stories.unshift(made)
    home.narrations.set(story.id, [
      await newOrder(story, { mode: order.mode, reader: order.reader, parts: {} }, fails),
    ])
    return c.json(asItStands(home, made))
  })

  routes.get('/audio/:id/file', async (c) => {
    const sound = await soundOf(c.req.param('id'), ownStory)
    if (!sound) throw notFound()
    return sendFile(c.req.raw, sound.bytes, sound.type)
  })

  routes.post('/:id/audio', async (c) => {
    const family = families.signedIn(c.req.raw)
    const casting = await bodyOf(c, CASTING)
    const story = await storyFor(family, c.req.param('id'))
    const order = await newOrder(story, casting, faults.spoils(`/stories/${story.id}/audio`))
    // An order whose track has the same id replaces the earlier one. The list is read after the
    // last await, so that an order stored in the meantime is not lost.
    const others = family.narrations.get(story.id)?.filter(({ track }) => track.id !== order.track.id) ?? []
    family.narrations.set(story.id, [...others, order])
    return c.json(trackAsItStands(order))
  })

  routes.get('/:id', async (c) => {
    const family = families.of(c.req.raw)
    const id = c.req.param('id')
    // Counted before the story is put together, so this answer already shows the step it brings.
    // For a library story only the narrations move.
    if (family) lookAt(family, id)
    const made = family?.stories.find(({ story }) => story.id === id)
    if (family && made) return c.json(asItStands(family, made))
    const story = await libraryStory(id)
    if (!story) throw notFound()
    return c.json(family ? withNarrations(family, withWaiting(story, family)) : story)
  })

  routes.delete('/:id', (c) => {
    const family = families.signedIn(c.req.raw)
    family.stories = family.stories.filter(({ story }) => story.id !== c.req.param('id'))
    return done()
  })
  return routes
}

/** A story of the family's own, whole. */
const wholeStory = (family: Family, id: string) => family.stories.find(({ story }) => story.id === id)?.story

/** Any story that a family can open, whole. */
export async function storyFor(family: Family | undefined, id: string): Promise<Story> {
  // The family's own stories come first. What comes back has all its scenes, even those that
  // `asItStands` still holds back.
  const story = (family && wholeStory(family, id)) ?? (await libraryStory(id))
  if (!story) throw notFound()
  return story
}

/** Each look of the app at a story brings what is being made for it a step further. */
function lookAt(family: Family, id: string) {
  const made = family.stories.find(({ story }) => story.id === id)
  if (made) made.looks += 1
  for (const order of family.narrations.get(id) ?? []) order.looks += 1
}

const LOOKS_BEFORE_COVER = 3

/** First comes the voice, then the cover, then one scene after another. */
function asItStands(family: Family, { story, looks, fails }: MadeStory): OwnStory {
  // Cover and scenes are kept out of `text`, so that they appear only when added back below. With
  // four scenes, look 3 brings the cover, look 4 the first scene and look 7 the last; `drawing`
  // turns false at look 8. A story that fails gets no cover, and its `drawing` ends at look 4.
  const { art, scenes = [], ...text } = story
  const hasCover = looks >= LOOKS_BEFORE_COVER && !fails
  return withNarrations(family, {
    ...text,
    ...(hasCover && { art }),
    scenes: hasCover ? scenes.slice(0, looks - LOOKS_BEFORE_COVER) : [],
    drawing: looks <= LOOKS_BEFORE_COVER + (fails ? 0 : scenes.length),
  })
}

/** A story with what the family has ordered to be read, as far as that is. */
export function withNarrations<Kind extends Story>(family: Family, story: Kind): Kind {
  const ordered = family.narrations.get(story.id) ?? []
  // Makes a copy: tracks added to the stored story itself would pile up with each request.
  return { ...story, audio: [...(story.audio ?? []), ...ordered.map(trackAsItStands)] }
}

const CASTING = z.object({
  mode: z.enum(['narrator', 'roles']),
  reader: z.string(),
  parts: z.record(z.string(), z.string()),
})

const MOST_HEROES = 6

const ORDER = z.object({
  age: z.number(),
  minutes: z.union([z.literal(3), z.literal(5), z.literal(10)]),
  theme: z.optional(z.nullable(z.string())),
  heroes: z.array(z.string()).check(z.maxLength(MOST_HEROES)),
  place: z.optional(z.nullable(z.string())),
  wish: z.optional(z.nullable(z.string())),
  prev: z.optional(z.nullable(z.string())),
  world: z.optional(z.nullable(z.string())),
  mode: z.enum(['narrator', 'roles']),
  reader: z.string(),
  style: z.optional(z.nullable(z.string())),
  lang: z.string(),
})

/** Words that no bedtime story is written about, by the reason that the app explains. */
const UNSAFE = {
  adult: /\b(sex|naked)|секс/i,
  violence: /\b(blood|murder|kill)|кров[ьи]|убий|убить/i,
  scary: /\b(zombie|corpse)|зомби|мертвец/i,
  hate: /\bhate (all|every)|ненавижу всех/i,
  danger: /\b(gun|drugs)\b|пистолет|наркотик/i,
}

function refuseUnsafe(wish: string) {
  // The first pattern that matches gives the reason: a wish with both blood and a zombie is
  // refused as violence. In the patterns `\b` guards the English words only, as it does not count
  // Cyrillic letters as parts of words.
  for (const [reason, words] of Object.entries(UNSAFE)) {
    if (words.test(wish)) throw new Refusal(422, 'Not for a bedtime story', { code: 'stories.guard', reason })
  }
}
