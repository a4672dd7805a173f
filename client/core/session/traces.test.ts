import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import ru from '../../../i18n/ru'
import { isListed } from './traces'

const sources = readdirSync('client', { recursive: true, encoding: 'utf8' })
  .filter((path) => /\.tsx?$/.test(path) && !/\.test\.|traces\.ts/.test(path))
  .map((path) => ({ path, text: readFileSync(join('client', path), 'utf8') }))

/** Events of the page, and locks that its tabs share: nothing is kept under these. */
const NOT_KEPT =
  /^nuvika:(diary|focus-item|merged|move|page|recovery-needed|send|show|sleep-clash|sync|upright|video-dropped|videos)$/

const isText = (name: string) => Object.keys(ru).some((key) => key.startsWith(name))

const NAMES = [
  // Keys of page storage; one that is put together ends where its first part does.
  /['"`]((?:nuvika[.:]|st\.|fenwyn\.|pemra\.)\w[\w.:-]*)/g,
  /(?:savedStore|savedSwitch|savedChoice|safeGet|safeSet|saveSwitch)(?:<[^(]*>)?\(\s*['"`]([\w.:-]+)/g,
  // Databases, and folders of files.
  /(?:const (?:DB|NAME) =|databaseOf\() ?'([\w-]+)'/g,
  /path: ['"`]([a-z]+)[^,]*, directory/g,
]

it('a family’s sign-out knows of all that the app keeps on a device', () => {
  const names = sources.flatMap(({ path, text }) =>
    NAMES.flatMap((pattern) => [...text.matchAll(pattern)].map(([, name = '']) => ({ path, name }))),
  )
  expect(names).toContainEqual(expect.objectContaining({ name: 'stories-art' }))
  expect(names).toContainEqual(expect.objectContaining({ name: 'vcache' }))
  expect(names.filter(({ name }) => !isListed(name) && !NOT_KEPT.test(name) && !isText(name))).toEqual([])
})
