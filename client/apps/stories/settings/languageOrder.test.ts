/*
 * Checks which languages come first for a given set of device locales and a region, and that the
 * ordered list is as long as the offered one.
 */
import { expect, it, vi } from 'vitest'
import { languagesFor } from '../../../../shared/i18n/languages'

// Set before the dynamic import below; a static import would be hoisted above this line and load
// the module without it.
vi.stubGlobal('location', { search: '' })
const { orderAppLanguages } = await import('./languageOrder')

it.each([
  [['en-GB', 'ru'], 'ru', 'en ru'],
  [['de-AT'], 'at', 'de en'],
  [['fr-FR'], 'kz', 'fr kk en'],
  [['pt-BR', 'es-MX'], 'br', 'pt es en'],
  [['en-IN', 'ru'], 'in', 'en'],
  [['xx'], undefined, 'en'],
])('a parent with %j in %s first sees %s', (locales, region, first) => {
  const offered = languagesFor('stories')
  const ordered = orderAppLanguages(offered, { locales, region })
  const head = first.split(' ')
  expect(ordered.slice(0, head.length)).toEqual(head)
  expect(ordered).toHaveLength(offered.length)
})
