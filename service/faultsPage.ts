/*
 * Applies what the query of an address asks for, then answers with an HTML page of the faults as
 * they stand. The change comes before the drawing, so the list already shows it; the links on the
 * page lead back to the same address with another query.
 */
import { notFound } from './answers.ts'
import { FAULT_KINDS, type Fault, type Faults, isFaultKind } from './faults.ts'

/** A page to switch faults from the address bar: `/api/_faults?set=drop&path=/stories&times=2`. */
export function faultsPage(faults: Faults, address: string) {
  const query = new URL(address).searchParams
  // A reset comes before a set, so an address with both still ends by setting its fault.
  if (query.has('reset')) faults.reset()
  const kind = query.get('set')
  if (kind !== null) {
    if (!isFaultKind(kind)) throw notFound()
    faults.set({
      kind,
      path: query.get('path') ?? undefined,
      method: query.get('method')?.toUpperCase(),
      host: query.get('host') ?? undefined,
      times: amountOf(query.get('times')),
      ms: amountOf(query.get('ms')),
      status: amountOf(query.get('status')),
    })
  }
  return new Response(pageOf(faults.list()), { headers: { 'Content-Type': 'text/html; charset=utf-8' } })
}

/**
 * Takes digits alone: `2` gives 2 and `0` gives 0, while `-1`, `1.5`, an empty or a missing value
 * give undefined.
 */
const amountOf = (text: string | null) => (text && /^\d+$/.test(text) ? Number(text) : undefined)

const EXAMPLES = [
  '',
  '&times=2',
  '&path=/stories/library',
  '&path=/stories/audio',
  '&path=/stories&method=POST',
]

const pageOf = (faults: readonly Fault[]) => `<!doctype html>
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light dark">
<title>Faults</title>
<style>body { font: 17px/1.6 system-ui; max-width: 44rem; margin: 2rem auto; padding: 0 1rem } a { margin-inline-end: 1rem }</style>
<h1>Faults of the service</h1>
<p>Now: ${faults.length ? faults.map((fault) => escapeText(JSON.stringify(fault))).join('<br>') : 'none'}</p>
<p><a href="?reset">Reset all</a> <a href="_outside">Mail, the family app and the developers</a></p>
<dl>${Object.entries(FAULT_KINDS)
  .map(([kind, meaning]) => {
    const links = EXAMPLES.map((more) => `<a href="?set=${kind}${more}">${more.slice(1) || 'always'}</a>`)
    return `<dt><b>${kind}</b>: ${meaning}</dt><dd>${links.join('')}</dd>`
  })
  .join('\n')}</dl>
<p>Add <code>path</code> (without /api), <code>method</code>, <code>host</code>, <code>times</code>, <code>ms</code> and <code>status</code> to the address as you need them.</p>
`

/**
 * Ampersands must go first, or the `&` of a new `&lt;` would be escaped again.
 */
const escapeText = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;')
