/** A page of its own that a link opens in place of the app. */
export type LinkedPage = { kind: 'share' | 'story' | 'voice' | 'preview'; token: string }

/** The first of these parameters decides; only the preview may come without a value. */
const PAGES = [
  ['share', 'share'],
  ['s', 'story'],
  ['voice', 'voice'],
] as const

export function linkedPage(search: string): LinkedPage | undefined {
  const query = new URLSearchParams(search)
  for (const [parameter, kind] of PAGES) {
    const token = query.get(parameter)
    if (token) return { kind, token }
  }
  return query.has('preview') ? { kind: 'preview', token: '' } : undefined
}
