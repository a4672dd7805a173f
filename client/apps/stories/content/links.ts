/** Addresses of files that pages show and play themselves. */

import { webOrigin } from '../../../../shared/site/site'
import type { CastMember, ColoringSubject, Drawing } from '../../../../shared/stories/records'
import { isNative } from '../../../core/platform/app'
import { apiUrl } from '../../../core/request/hosts'
import { mediaUrl } from '../media/cdn'
import { primaryStoryLang } from './langs'

export const portraitUrl = (member: Pick<CastMember, 'id' | 'portrait'>): string | null =>
  member.portrait
    ? apiUrl(
        `/stories/cast/${encodeURIComponent(member.id)}/portrait?f=${encodeURIComponent(member.portrait)}`,
      )
    : null

/** A short sample of a voice that reads stories. */
export const presetVoiceUrl = (voiceId: string, lang: string = primaryStoryLang()): string =>
  apiUrl(`/stories/voices/${encodeURIComponent(voiceId)}?lang=${encodeURIComponent(lang)}`)

export const styleImageUrl = (file: string): string =>
  mediaUrl(`/stories/styles/img/${encodeURIComponent(file)}`)

export const coloringUrl = (page: string): string => apiUrl(`/stories/coloring/${encodeURIComponent(page)}`)

type DrawingFile = 'preview' | 'source' | 'layer'

function drawingFileUrl(drawing: Pick<Drawing, 'id' | DrawingFile>, file: DrawingFile): string | null {
  const version = drawing[file]
  return version
    ? apiUrl(`/stories/drawings/${encodeURIComponent(drawing.id)}/${file}?f=${encodeURIComponent(version)}`)
    : null
}
export const drawingPreviewUrl = (drawing: Drawing) => drawingFileUrl(drawing, 'preview')
export const drawingSourceUrl = (drawing: Drawing) => drawingFileUrl(drawing, 'source')
export const drawingLayerUrl = (drawing: Drawing) => drawingFileUrl(drawing, 'layer')

/** Where a relative lends a voice: this very page, when it can be opened by others. */
export function voiceAskLink(token: string): string {
  const isWebPage = /^https?:$/.test(location.protocol) && !isNative()
  const page = isWebPage ? location.origin + location.pathname : `${webOrigin}/`
  return `${page}?voice=${encodeURIComponent(token)}`
}

/** The name under which everything about a colouring source is kept. */
export const coloringKey = (source: ColoringSubject): string =>
  'art' in source ? `art:${source.art}` : `cast:${source.cast}`
