import type { FeedbackMessage } from '../../../../../shared/chat/records'
import { translate } from '../../../../core/text/catalogue'
import { findLinks } from './links'
import { withoutOverrides } from './words'

/** What a message says, in one line: for the quote above its answer. */
export const messagePreview = (message: FeedbackMessage) => withoutOverrides(gistOf(message))

function gistOf(message: FeedbackMessage): string {
  const { photos = [], previews = [], videos = [], videoPreview, files = [], cards } = message
  const words = wordsOf(message.text)
  if (words) return words
  if (photos.length > 0 || previews.length > 0) return translate('chat.photo')
  if (videos.length > 0 || videoPreview) return translate('chat.video')
  return files[0]?.name ?? cards?.audio[0]?.title ?? cards?.choices.join(' · ') ?? ''
}

/** The text without its markup: links into the app are their labels. */
function wordsOf(text: string): string {
  let words = ''
  let at = 0
  for (const { from, to, label } of findLinks(text)) {
    if (label === undefined) continue
    words += text.slice(at, from) + label
    at = to
  }
  return (words + text.slice(at)).replaceAll('**', '').trim()
}
