import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { runnerImport } from 'vite'

/** What links open for people without the app, by the name under which `lookup.ts` asks for the texts. */
const PAGES = {
  story: 'client/apps/stories/linked/PublicShare.tsx',
  voice: 'client/apps/stories/voices/VoiceAsk.tsx',
}
/** Every page has it. */
const ENTRY = 'client/apps/stories/entry.tsx'

const IMPORT = /^(?:import|export)\s(?!type\b)[^'"`]*?['"](\.[^'"]+)['"]/gm
const LATER_IMPORT = /import\(['"](\.[^'"]+)['"]\)/g
/** A key of a text, or the beginning of one that is put together. */
const KEY = /['"`]([a-z][\w.]*\.[\w.]*)(['"`]|\$\{)/gi
/** The forms of one text. */
const FORM = /\.(?:zero|one|two|few|many|other|onTablet)$/

/** Cuts the texts of those pages out of each language, which as a whole weighs more than a page may. */
export function linkedTexts() {
  /** @type {Map<string, Promise<{ module: { default: Record<string, string> } }>>} */
  const languages = new Map()
  return /** @type {import('vite').Plugin} */ ({
    name: 'linked-texts',
    apply: 'build',
    load: {
      filter: { id: /\?page=\w+$/ },
      async handler(id) {
        const [file = '', page] = id.split('?page=')
        const root = Object.entries(PAGES).find(([name]) => name === page)?.[1]
        if (!root) return undefined
        const language = languages.get(file) ?? runnerImport(file)
        languages.set(file, language)
        const isShown = shownOn([...modulesOf(root, true), ...modulesOf(ENTRY, false)])
        const { module } = await language
        const texts = Object.entries(module.default).filter(([key]) => isShown(key))
        return `export default ${JSON.stringify(Object.fromEntries(texts))}`
      },
    },
  })
}

/** @param {string[]} modules */
function shownOn(modules) {
  /** @type {Set<string>} */
  const whole = new Set()
  /** @type {Set<string>} */
  const beginnings = new Set()
  for (const code of modules) {
    for (const [, key = '', end] of code.matchAll(KEY)) (end === '${' ? beginnings : whole).add(key)
  }
  return (/** @type {string} */ key) =>
    whole.has(key) || whole.has(key.replace(FORM, '')) || [...beginnings].some((one) => key.startsWith(one))
}

/**
 * The code of a module and of all that it brings along.
 * @param {string} root
 * @param {boolean} withLater also what they load later
 */
function modulesOf(root, withLater) {
  /** @type {Map<string, string>} */
  const found = new Map()
  const waiting = [root]
  for (let file = waiting.pop(); file; file = waiting.pop()) {
    const code = found.has(file) ? undefined : codeOf(file)
    if (code === undefined) continue
    found.set(file, code)
    const imports = [...code.matchAll(IMPORT), ...(withLater ? code.matchAll(LATER_IMPORT) : [])]
    for (const [, path = ''] of imports) waiting.push(...filesOf(join(dirname(file), path)))
  }
  return [...found.values()]
}

/** @param {string} module */
const filesOf = (module) => ['.ts', '.tsx'].map((ending) => module + ending)

/** @param {string} file */
function codeOf(file) {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return undefined
  }
}
