/*
 * Draws a translated link to whatever address installLink gives, in a new tab, and keeps the
 * icon's path for the cards and the banner.
 */
import { translate } from '../../../core/text/catalogue'
import { installLink } from './install'

export const APP_ICON = '/apple-touch-icon.png'

export const InstallLink = (props: { class?: string; text: 'st.share.download' | 'st.share.endCta' }) => (
  <a class={props.class} href={installLink()} target="_blank" rel="noopener noreferrer">
    {translate(props.text)}
  </a>
)
