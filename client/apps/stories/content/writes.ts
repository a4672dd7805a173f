/** What families tell the stories service to keep, draw, read aloud or forget. */

import type {
  AudioTrack,
  CastFields,
  Casting,
  CastMember,
  ColoringLevel,
  ColoringPage,
  ColoringPages,
  ColoringSubject,
  Drawing,
  MarkFields,
  OrderRequest,
  OwnStory,
  PageShape,
  PollAnswer,
  Story,
  TaleHero,
  VoiceSample,
} from '../../../../shared/stories/records'
import { api } from '../../../core/request/api'
import { localDayKey } from './days'
import { primaryStoryLang } from './langs'
import { askSegment } from './reads'

const ORDER_MS = 190_000
const PORTRAIT_MS = 240_000
const COLORING_MS = 200_000
const SAMPLE_MS = 60_000
const DRAWING_MS = 30_000

/** The service answers for no more tales at once. */
const MOST_TALES = 40

type Method = 'POST' | 'PUT' | 'PATCH' | 'DELETE'

function send<Answer = unknown>(
  method: Method,
  path: string,
  body?: unknown,
  timeoutMs?: number,
): Promise<Answer> {
  const init = body === undefined ? { method } : { method, ...json(body) }
  return timeoutMs === undefined ? api<Answer>(path, init) : api<Answer>(path, init, { timeoutMs })
}

const json = (body: unknown) => ({
  body: JSON.stringify(body),
  headers: { 'Content-Type': 'application/json' },
})

const segment = encodeURIComponent
const storyPath = (id: string) => `/stories/${segment(id)}`
const castPath = (id: string) => `/stories/cast/${segment(id)}`

// ---- Stories ----

export const orderStory = (request: OrderRequest, lang: string = primaryStoryLang()): Promise<OwnStory> =>
  send('POST', '/stories', { ...request, lang }, ORDER_MS)

export const deleteStory = (id: string) => send('DELETE', storyPath(id))

export const orderNarration = (id: string, casting: Casting): Promise<AudioTrack> =>
  send('POST', `${storyPath(id)}/audio?day=${localDayKey()}`, casting)

export const putMark = (id: string, fields: MarkFields) => send('PUT', `${storyPath(id)}/mark`, fields)

export const sendStoryFeedback = (answer: PollAnswer) => send('POST', '/stories/feedback', answer)

/** Moves the stories made on this device into the account that now opens here. */
export const adoptDeviceStories = (deviceToken: string, accountToken: string) =>
  api('/stories/adopt', {
    method: 'POST',
    body: JSON.stringify({ token: deviceToken }),
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${accountToken}` },
  })

// ---- The cast ----

export const createCastMember = (fields: CastFields): Promise<CastMember> =>
  send('POST', '/stories/cast', fields)

export const updateCastMember = (id: string, fields: CastFields): Promise<CastMember> =>
  send('PATCH', castPath(id), fields)

export const deleteCastMember = (id: string) => send('DELETE', castPath(id))

export const importKidsFromDiary = () => send<{ added?: number }>('POST', '/stories/cast/from-diary')

/** The portraits being drawn now, by cast id: screens opened meanwhile find them here. */
export const portraitJobs = new Map<string, Promise<CastMember>>()

export function drawPortrait(id: string, photo?: string): Promise<CastMember> {
  const job = send<CastMember>('POST', `${castPath(id)}/portrait`, photo ? { photo } : {}, PORTRAIT_MS)
  portraitJobs.set(id, job)
  const settle = () => {
    if (portraitJobs.get(id) === job) portraitJobs.delete(id)
  }
  job.then(settle, settle)
  return job
}

// ---- Voices ----

/** Read from a prompt, or attached as a file in the family's language. */
const voiceSample = (data: string, text?: string): VoiceSample =>
  text ? { data, text, consent: true } : { data, lang: primaryStoryLang(), consent: true }

export const uploadVoiceSample = (id: string, data: string, text?: string): Promise<CastMember> =>
  send('PUT', `${castPath(id)}/sample`, voiceSample(data, text), SAMPLE_MS)

export const deleteVoiceSample = (id: string) => send('DELETE', `${castPath(id)}/sample`)

export const createVoiceAsk = (id: string): Promise<{ token: string }> =>
  send('POST', `${castPath(id)}/ask`, {})

export const uploadAskedSample = async (token: string, data: string, text?: string) =>
  send('PUT', `/stories/ask/${askSegment(token)}/sample`, voiceSample(data, text), SAMPLE_MS)

// ---- Worlds and the heroes of tales ----

/** Answers the id of the family's own copy. */
export const adoptWorldHero = (
  worldId: string,
  castId: string,
  lang: string = primaryStoryLang(),
): Promise<{ id: string }> =>
  send('POST', `/stories/worlds/${segment(worldId)}/cast/${segment(castId)}`, { lang })

export function setWorldWait(worldId: string, isWaiting: boolean, lang: string = primaryStoryLang()) {
  const path = `/stories/worlds/${segment(worldId)}/wait`
  return isWaiting ? send('POST', path, { lang }) : send('DELETE', path)
}

export const fetchTaleHeroes = (ids: readonly string[]): Promise<Record<string, TaleHero[]>> =>
  api(`/stories/heroes?ids=${ids.slice(0, MOST_TALES).map(segment).join(',')}`)

export const takeTaleHero = (storyId: string, heroId: string): Promise<CastMember> =>
  send('POST', `${storyPath(storyId)}/heroes/${segment(heroId)}`)

// ---- Colouring ----

/**
 * Which pages are drawn already, by source; a failure reads as none.
 * `onShaped` gets the pages of the wanted shape, and is not called on a failure.
 */
export async function fetchColoringReady(
  sources: readonly ColoringSubject[],
  shape?: PageShape,
  onShaped?: (pages: ColoringPages) => void,
): Promise<ColoringPages> {
  const arts = [...new Set(sources.flatMap((source) => ('art' in source ? source.art : [])))]
  const casts = [...new Set(sources.flatMap((source) => ('cast' in source ? source.cast : [])))]
  if (arts.length === 0 && casts.length === 0) return {}
  const isDefaultShape = shape === undefined || shape === 'portrait'
  try {
    const body = { arts, casts, ...(isDefaultShape ? {} : { shape }) }
    const answer = await send<{ ready?: ColoringPages; shaped?: ColoringPages }>(
      'POST',
      '/stories/coloring/ready',
      body,
    )
    const ready = answer?.ready ?? {}
    onShaped?.(answer?.shaped ?? (isDefaultShape ? ready : {}))
    return ready
  } catch {
    return {}
  }
}

export const orderColoring = (
  source: ColoringSubject,
  level: ColoringLevel,
  shape?: PageShape,
): Promise<ColoringPage> => send('POST', '/stories/coloring', { ...source, level, shape }, COLORING_MS)

/** The pictures of a library story that can be coloured. */
export const fetchStoryColoring = (
  id: string,
): Promise<Pick<Story, 'art' | 'faces'> & { scenes?: string[] }> => api(`${storyPath(id)}/coloring`)

export async function fetchDrawings(): Promise<Drawing[]> {
  const answer = await api<{ drawings?: Drawing[] }>('/stories/drawings/all', {}, { fresh: true })
  return answer?.drawings ?? []
}

const drawingPath = (id: string) => `/stories/drawings/${segment(id)}`

export const saveDrawing = (
  { id, page, title, fills }: Pick<Drawing, 'id' | 'page' | 'title' | 'fills'>,
  extra: Record<string, unknown> = {},
) => send('PUT', drawingPath(id), { page, title, fills, ...extra }, DRAWING_MS)

export const deleteDrawing = (id: string) => send('DELETE', drawingPath(id))
