import { ApiError } from '../../../core/request/errors'
import { translate } from '../../../core/text/catalogue'
import { storyErrorText } from '../content/errorText'

/** What to tell the family when a page or a drawing can't be had. */
export const coloringErrorText = (error: unknown) =>
  error instanceof ApiError && error.code === 'stories.busy'
    ? translate('st.color.busy')
    : storyErrorText(error)
