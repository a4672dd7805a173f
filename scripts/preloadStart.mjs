import { LANGUAGE_ALIASES, languagesFor } from '../shared/i18n/languages.ts'

/** The screen that a start ends on, and the texts it is drawn with. */
const SHELL = 'client/apps/stories/shell/Shell.tsx'
const TEXTS = /i18n\/([\w-]+)\.ts$/

/**
 * Lets the browser fetch the app's shell and its texts together with the entry, which would otherwise ask
 * for them only once it runs. The links' own pages need neither.
 */
export function preloadStart() {
  return /** @type {import('vite').Plugin} */ ({
    name: 'preload-start',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        /** @type {string[]} */
        let shell = []
        /** @type {Record<string, string>} */
        const texts = {}
        for (const part of Object.values(bundle)) {
          if (part.type !== 'chunk') continue
          if (part.moduleIds.some((id) => id.endsWith(SHELL))) shell = filesOf(part, bundle)
          const language = TEXTS.exec(part.facadeModuleId ?? '')?.[1]
          if (language) texts[language] = part.fileName
        }
        // Before the styles: a script behind them would wait for them.
        const missing = shell.filter((file) => !html.includes(file))
        return html.replace('<link', () => `<script>${hint(missing, textsByTag(texts))}</script>\n    <link`)
      },
    },
  })
}

/**
 * A chunk, the ones it stands on, and the styles of all of them.
 * @param {import('vite').Rolldown.OutputChunk} chunk
 * @param {import('vite').Rolldown.OutputBundle} bundle
 */
function filesOf(chunk, bundle) {
  const scripts = [chunk.fileName, ...chunk.imports]
  const styles = scripts.flatMap((name) => {
    const part = bundle[name]
    return part?.type === 'chunk' ? [...(part.viteMetadata?.importedCss ?? [])] : []
  })
  return [...scripts, ...styles]
}

/**
 * The file for each language tag that the app knows; an empty name where a language has no texts yet.
 * @param {Record<string, string>} texts
 */
function textsByTag(texts) {
  const offered = languagesFor('stories')
  const known = [...LANGUAGE_ALIASES].filter(([, language]) => offered.includes(language))
  return Object.fromEntries(known.map(([tag, language]) => [tag, texts[language] ?? '']))
}

/**
 * Finds the language as the app itself does. A wrong guess costs a few kilobytes, not a fault.
 * @type {(shell: string[], texts: Record<string, string>) => string}
 */
const hint = (shell, texts) => `(function () {
  if (/[?&](share|preview|voice|s)(=|&|$)/.test(location.search)) return
  var texts = ${JSON.stringify(texts)}
  var chosen = ''
  try { chosen = localStorage.getItem('nuvika.lang') } catch (closed) {}
  var tags = [chosen || ''].concat(navigator.languages || navigator.language || [], 'en')
  var file
  for (var i = 0; file === undefined; i++) {
    for (var parts = tags[i].toLowerCase().split('-'); parts.length && file === undefined; parts.pop())
      file = texts[parts.join('-')]
  }
  var files = ${JSON.stringify(shell)}.concat(file || [])
  files.forEach(function (file) {
    var link = document.createElement('link')
    var isStyle = /css$/.test(file)
    link.rel = isStyle ? 'preload' : 'modulepreload'
    if (isStyle) link.as = 'style'
    link.crossOrigin = ''
    link.href = '/' + file
    document.head.appendChild(link)
  })
})()`
