/*
 * Turns a failed call or save into one translated sentence for the parent. Full storage is tested
 * first, since an error that is no ApiError would otherwise read as a network failure. A guard
 * refusal then gets a text by its reason, and other known codes get theirs from the table. What
 * remains shows the general server text or the error's own message.
 */
import { ApiError } from '../../../core/request/errors'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { isStorageFull } from '../media/storageFull'

const TEXTS_BY_CODE = {
  'stories.busy': 'st.err.busy',
  'stories.preparing': 'st.make.voice',
  'stories.sample': 'st.err.sample',
  'stories.adopt': 'st.err.adopt',
  'stories.portraits': 'st.err.portraits',
  'stories.coloring': 'st.err.coloring',
} as const satisfies Record<string, TextKey>

const GUARD_REASONS = ['adult', 'violence', 'scary', 'hate', 'danger'] as const

/** What to tell the parent when a call to the stories service, or saving what it gave, failed. */
export function storyErrorText(error: unknown): string {
  if (isStorageFull(error)) return translate('st.err.full')
  if (!(error instanceof ApiError)) return translate('err.network')
  const { code } = error
  if (code === 'stories.guard') {
    // A missing or unlisted reason ends as st.guard.misc, so no text key is built from an unknown
    // value.
    const reason = GUARD_REASONS.find((known) => known === reasonOf(error.detail))
    return translate(`st.guard.${reason ?? 'misc'}`)
  }
  const key = Object.entries(TEXTS_BY_CODE).find(([known]) => known === code)?.[1]
  if (key) return translate(key)
  return error.generic ? translate('err.server') : error.message
}

const reasonOf = (detail: unknown) =>
  typeof detail === 'object' && detail !== null && 'reason' in detail ? detail.reason : undefined
