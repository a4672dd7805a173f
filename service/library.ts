import type {
  AudioTrack,
  LibraryStory,
  Story,
  StoryLibrary,
  StoryWorld,
  StyleList,
} from '../shared/stories/records.ts'
import { libraryFile } from './files.ts'
import { withLife } from './lively.ts'
import { artFile, withSizes } from './pictures.ts'
import { recordsIn } from './records.ts'

/** Children hear stories of their own age first; the others follow. */
const NEAR_AGE_YEARS = 2
const YOUNGEST = 2

type Shelf = { ofDay: string; stories: LibraryStory[]; play: LibraryStory[] }

const storyRecord = recordsIn<Story>('stories')
const trackRecord = recordsIn<AudioTrack>('audio')
const shelvesRecord = recordsIn<Record<string, Shelf>>('.')
const worldsRecord = recordsIn<Record<string, StoryWorld[]>>('.')
const rolesRecord = recordsIn<Record<string, string>>('.')
const stylesRecord = recordsIn<Record<string, StyleList>>('.')

const shelves = async () => (await shelvesRecord('library')) ?? {}

export async function storyLanguages() {
  return Object.entries(await shelves()).map(([lang, { stories, play }]) => ({
    lang,
    stories: stories.length,
    play: play.length,
  }))
}

/** `likes` are the topics that the children who listen are fond of. */
export async function libraryOf(
  lang: string,
  age: number,
  likes: readonly string[] = [],
): Promise<StoryLibrary> {
  const shelf = (await shelves())[lang]
  if (!shelf) return { stories: [] }
  const ofDay = storyOfDay(shelf, age, likes)
  const stories = shelf.stories.map((story) =>
    story.id === ofDay?.id ? { ...story, ofDay: true, why: reasonFor(story, likes) } : story,
  )
  return {
    ofDay: ofDay?.id,
    stories: await Promise.all(nearestFirst(stories, age).map(withSizes)),
    play: await Promise.all(nearestFirst(shelf.play, age).map(withSizes)),
  }
}

/** What the children like most decides, as long as the story fits their age. */
function storyOfDay({ ofDay, stories }: Shelf, age: number, likes: readonly string[]) {
  const usual = stories.find(({ id }) => id === ofDay)
  const liked = (story?: LibraryStory) => likedTopics(story, likes).length
  return stories
    .filter((story) => Math.abs(story.age - age) <= NEAR_AGE_YEARS)
    .reduce((best, story) => (liked(story) > liked(best) ? story : best), usual)
}

const likedTopics = (story: LibraryStory | undefined, likes: readonly string[]) =>
  (story?.topics ?? []).filter((topic) => likes.includes(topic))

const reasonFor = (story: LibraryStory, likes: readonly string[]) => ({
  from: Math.max(YOUNGEST, story.age - 1),
  to: story.age + 2,
  topics: likedTopics(story, likes),
})

function nearestFirst(stories: LibraryStory[], age: number) {
  const isNear = (story: LibraryStory) => story.ofDay || Math.abs(story.age - age) <= NEAR_AGE_YEARS
  return [...stories.filter(isNear), ...stories.filter((story) => !isNear(story))]
}

/** An empty list tells the app to name its own styles. */
export const stylesOf = async (lang: string): Promise<StyleList> =>
  (await stylesRecord('styles'))?.[lang] ?? { defaultStyle: 'watercolor', styles: [] }

/** The covers of all stories. */
export async function coverArts() {
  const stories = Object.values(await shelves()).flatMap(({ stories, play }) => [...stories, ...play])
  return new Set(stories.flatMap(({ art }) => art ?? []))
}

export async function worldOf(id: string, lang: string) {
  const worlds = (await worldsRecord('worlds')) ?? {}
  return (worlds[lang] ?? worlds.en)?.find((world) => world.id === id)
}

/** Who a hero of a tale would be in a family. */
export const roleOf = async (heroId: string) => (await rolesRecord('roles'))?.[heroId] ?? 'other'

/** A story with the narrations recorded for it; a scene without a picture of its own shows the cover. */
export async function libraryStory(id: string): Promise<Story | undefined> {
  const record = await storyRecord(id)
  if (!record) return undefined
  const story = await withLife(record)
  const scenes = await Promise.all(
    (story.scenes ?? []).map(async (scene) =>
      withSizes(scene.art && (await artFile(scene.art)) ? scene : { ...scene, art: story.art }),
    ),
  )
  return { ...(await withSizes(story)), scenes, audio: await recordedNarrations(id) }
}

const RECORDED_READERS = ['narrator-f', 'narrator-m']

export async function recordedNarrations(storyId: string) {
  const tracks = await Promise.all(RECORDED_READERS.map((reader) => trackRecord(`${storyId}.${reader}`)))
  return tracks.filter((track) => track !== undefined)
}

export const narrationFile = (trackId: string) => libraryFile('audio', `${trackId}.m4a`)
