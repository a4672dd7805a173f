/** What a story is about, in words; nothing for what this version of the app doesn't know. */

import { hasTextKey, translate } from '../../../core/text/catalogue'

export const topicText = (topic: string): string | undefined =>
  topic === 'classic' ? translate('st.shelf.classic') : known(`st.topic.${topic}`)

export const worryText = (worry: string): string | undefined => known(`st.case.${worry}`)

const known = (key: string) => (hasTextKey(key) ? translate(key) : undefined)
