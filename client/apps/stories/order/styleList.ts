/** The ways in which a story can be drawn. */

import type { StoryStyle, StyleList } from '../../../../shared/stories/records'
import { hasTextKey, translate } from '../../../core/text/catalogue'
import { stylePicture } from '../art/otherPictures'
import { styleImageUrl } from '../content/links'
import { ART_STYLES } from '../content/vocabulary'
import { retryImageOnCdn } from '../media/cdn'

/** What the app offers until the service has answered. */
export const builtInStyleList = (): StyleList => ({
  defaultStyle: ART_STYLES[0],
  styles: ART_STYLES.map((key) => ({
    key,
    name: translate(`st.style.${key}`),
    ...(key === ART_STYLES[0] && { isDefault: true }),
  })),
})

export function styleName({ key, name }: StoryStyle): string {
  const textKey = `st.style.${key}`
  return name || (hasTextKey(textKey) ? translate(textKey) : key)
}

export const styleImage = ({ key, previewFile }: StoryStyle): string | undefined =>
  previewFile ? styleImageUrl(previewFile) : stylePicture(key)

/** A picture that doesn't come is asked of the next host, and then of the app itself. */
export function onStyleImageError(image: HTMLImageElement, key: string) {
  if (retryImageOnCdn(image)) return
  const own = stylePicture(key)
  if (own && image.src !== new URL(own, document.baseURI).href) image.src = own
}
