/** Colouring pages and finished drawings, as the service keeps them. */

import type {
  ColoringLevel,
  ColoringPage,
  ColoringPages,
  ColoringSubject,
  Drawing,
  PageShape,
  Story,
} from '../../../../shared/stories/records'
import { api } from '../../../core/request/api'
import { send, storyPath } from '../content/send'

const COLORING_MS = 200_000
const DRAWING_MS = 30_000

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
): Promise<ColoringPage> =>
  send('POST', '/stories/coloring', { ...source, level, shape }, { timeoutMs: COLORING_MS })

/** The pictures of a library story that can be coloured. */
export const fetchStoryColoring = (
  id: string,
): Promise<Pick<Story, 'art' | 'faces'> & { scenes?: string[] }> => api(`${storyPath(id)}/coloring`)

/** Fails when the list can't be had; ask `drawings.ts`, which keeps it. */
export async function fetchDrawings(): Promise<Drawing[]> {
  const answer = await api<{ drawings?: Drawing[] }>('/stories/drawings/all', {}, { fresh: true })
  return answer?.drawings ?? []
}

const drawingPath = (id: string) => `/stories/drawings/${encodeURIComponent(id)}`

/** Saves under the session of whoever painted it, whoever may sign in meanwhile. */
export const saveDrawing = (
  { id, page, title, fills }: Pick<Drawing, 'id' | 'page' | 'title' | 'fills'>,
  pictures: { preview: string; layer: string },
  token: string,
) =>
  api(
    drawingPath(id),
    {
      method: 'PUT',
      body: JSON.stringify({ page, title, fills, ...pictures }),
      headers: { Authorization: `Bearer ${token}` },
    },
    { timeoutMs: DRAWING_MS },
  )

export const deleteDrawing = (id: string, token: string) =>
  api(drawingPath(id), { method: 'DELETE', headers: { Authorization: `Bearer ${token}` } })
