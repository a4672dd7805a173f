/** Links of the support that open the app's help at one of its topics: `app://help-‹topic›`. */

const HELP_TOPICS = ['records', 'gestures', 'home', 'menu', 'family', 'varu', 'away', 'search', 'data']
const HELP_LINK = 'help-'

export const isHelpLinkTopic = (topic: string) => HELP_TOPICS.includes(topic)

type FocusItem = { value: string; at: number }

/** What a screen is to show first, by the screen's key; it may be open already, or open next. */
const focusItems = new Map<string, FocusItem>()
export const getFocusItem = (key: string) => focusItems.get(key)

export function focusItem(key: string, value: string) {
  focusItems.set(key, { value, at: Date.now() })
  dispatchEvent(new CustomEvent('nuvika:focus-item', { detail: key }))
}

/** Opens the help at the link's topic; answers whether the link names one. */
export function openHelpLink(link: string, open: (screen: string) => void): boolean {
  const topic = link.startsWith(HELP_LINK) ? link.slice(HELP_LINK.length) : ''
  if (!isHelpLinkTopic(topic)) return false
  focusItem('help', topic)
  open('help')
  return true
}
