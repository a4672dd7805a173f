import { libraryFile } from './files.ts'

type Lines = { text: string; colours?: string[] }

/** The dark lines of a picture on white; fewer and thicker ones for the little. Faces have no colours of their own. */
export async function linesOf(art: string, level: string): Promise<Lines | undefined> {
  const bytes = await libraryFile('lines', `${art}.${level}.svg`)
  if (!bytes) return undefined
  const text = new TextDecoder().decode(bytes)
  return { text, colours: art.startsWith('face-') ? undefined : partOf(text, 'colours')?.split(' ') }
}

/** A page by its id, `<art>.<level>.<shape>`: a picture of pixels when it is a portrait, else one of lines. */
export async function pageFile(page: string) {
  const [art = '', level = '', shape] = page.split('.')
  if (shape === 'portrait') {
    const bytes = await libraryFile('lines', `${art}.${level}.webp`)
    return bytes && { bytes, type: 'image/webp' }
  }
  const lines = await linesOf(art, level)
  if (!lines || (shape !== 'landscape' && shape !== 'square')) return undefined
  const bytes = new TextEncoder().encode(
    shape === 'square' ? sized(lines.text, 1536) : asLandscape(lines.text),
  )
  return { bytes, type: 'image/svg+xml' }
}

const asLandscape = (text: string) =>
  sized(text, 1024).replace(/ viewBox="[^"]*"/, ` viewBox="${partOf(text, 'landscape')}"`)

const sized = (text: string, height: number) =>
  text.replace(/ width="\d+"/, ' width="1536"').replace(/ height="\d+"/, ` height="${height}"`)

/** What the root element tells of the picture. */
const partOf = (text: string, name: string) => new RegExp(` data-${name}="([^"]*)"`).exec(text)?.[1]
