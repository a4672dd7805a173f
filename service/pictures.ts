import { assetFile, libraryFile } from './files.ts'

export type Picture = {
  bytes: Uint8Array<ArrayBuffer>
  type: string
  /** The library picture that it is a copy of. */
  art?: string
}

export type Pictures = ReturnType<typeof createPictures>

/** Pictures that families made, by their version: an address with a version never changes its picture. */
export function createPictures() {
  const pictures = new Map<string, Picture>()

  function keep(picture: Picture) {
    const version = crypto.randomUUID()
    pictures.set(version, picture)
    return version
  }

  return {
    keep,
    get: (version: string | undefined) => pictures.get(version ?? ''),
    keepUpload: (base64: string, type: string) =>
      keep({ bytes: new Uint8Array(Buffer.from(base64, 'base64')), type }),
    async keepArt(art: string) {
      const bytes = await artFile(art)
      return bytes && keep({ bytes, type: 'image/webp', art })
    },
  }
}

export const artFile = (art: string) => libraryFile('art', `${art}.webp`)
/** A picture that moves: a cover, a scene, or a film of a place in one. */
export const clipFile = (name: string) => libraryFile('clips', `${name}.mp4`)
export const styleFile = (name: string) => assetFile('stories/styles', name)

/** The black lines of a picture on white; fewer and thicker ones for the little. */
export const linesFile = (art: string, level: string) => libraryFile('lines', `${art}.${level}.webp`)

/** The drawn face for each role in a family. */
const FACES: Record<string, string> = {
  girl: 'face-mira',
  boy: 'face-lev',
  mom: 'face-mom',
  dad: 'face-papa',
  grandma: 'face-grandma',
  grandpa: 'face-grandpa',
  sister: 'face-girl2',
  brother: 'face-boy2',
  pet: 'face-busya',
  toy: 'face-zaya',
}

export const faceOf = ({ kind, role }: { kind: string; role?: string | null }) =>
  kind === 'place' ? 'fern-valley' : (FACES[role ?? ''] ?? 'face-una')
