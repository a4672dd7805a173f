import type { Pictures as Sizes } from '../shared/stories/records.ts'
import { assetFile, libraryFile, namesIn } from './files.ts'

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

/** The sharp versions for large screens, and covers that are wide instead of square. */
export const largeArtFile = (art: string) => libraryFile('art/large', `${art}.webp`)
export const wideArtFile = (art: string) => libraryFile('art/wide', `${art}.webp`)
export const largeClipFile = (name: string) => libraryFile('clips/large', `${name}.mp4`)

/** Marks what a cover or scene can be had as; what there is no file for stays unmarked. */
export async function withSizes<Kind extends Pick<Sizes, 'art' | 'anim'>>(picture: Kind): Promise<Kind> {
  const { art, anim } = picture
  if (!art) return picture
  const [large, wide, clips] = await Promise.all(['art/large', 'art/wide', 'clips/large'].map(namesIn))
  return {
    ...picture,
    ...(large?.has(`${art}.webp`) && { imgHd: true }),
    ...(wide?.has(`${art}.webp`) && { imgWide: true }),
    ...(anim && clips?.has(`${art}.mp4`) && { animHd: true }),
  }
}
export const styleFile = (name: string) => assetFile('stories/styles', name)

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
