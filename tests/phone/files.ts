/*
 * Keeps a folder tree as a flat map from full path to entry, where folders are entries as well and
 * a parent is found by cutting the path at its last slash. Writing and appending go through put,
 * deleting through remove, and these two keep the free space in step with the stored text, counted
 * in characters. Lookups go through entryAt, which throws when nothing fits.
 */
import { type Plugin, Refusal } from './plugin'

/** What is left of a phone's disk, in bytes. */
export type Disk = { free: number }

type Entry = { type: 'file' | 'directory'; data: string; at: number }

const notFound = () => new Refusal('OS-PLUG-FILE-0008', 'File does not exist.')

/** The phone's folders. A file that no longer fits on the disk is left behind cut off, as on a real one. */
export function files(disk: Disk): Plugin {
  const entries = new Map<string, Entry>()
  // Directory 'DATA' with path 'a/b/' gives 'DATA/a/b', and with an empty path just 'DATA', which
  // counts as a root as it has no slash.
  const pathOf = ({ directory = '', path = '' }: Record<string, unknown>) =>
    `${directory}/${path}`.replace(/\/+$/, '')
  const parentOf = (path: string) => path.slice(0, path.lastIndexOf('/'))
  const isRoot = (path: string) => !path.includes('/')

  function entryAt(path: string, type?: Entry['type']): Entry {
    // Roots are never in the map: they are made up here and so exist from the start.
    const entry = isRoot(path) ? { type: 'directory' as const, data: '', at: 0 } : entries.get(path)
    // An entry of the wrong type is refused just like a missing one.
    if (!entry || (type && entry.type !== type)) throw notFound()
    return entry
  }

  function makeFolder(path: string, isDeep: boolean) {
    if (isRoot(path) || entries.has(path)) return
    // Parents come first, and the recursion ends at a root or at a folder that exists. When not
    // deep, a missing parent is refused.
    if (isDeep) makeFolder(parentOf(path), isDeep)
    else entryAt(parentOf(path), 'directory')
    entries.set(path, { type: 'directory', data: '', at: Date.now() })
  }

  function put(path: string, data: string, isDeep: boolean) {
    makeFolder(parentOf(path), isDeep)
    const before = entries.get(path)?.data.length ?? 0
    // Only growth needs space: replacing 10 characters by 14 takes 4.
    const fits = data.length - before <= disk.free
    // A new file of 10 characters with 6 free keeps its first 5, and the disk is then full.
    const written = fits ? data : data.slice(0, data.length / 2)
    disk.free = fits ? disk.free - (data.length - before) : 0
    // Stored before the refusal is thrown, so later reads find the cut-off file.
    entries.set(path, { type: 'file', data: written, at: Date.now() })
    if (!fits) throw new Refusal('OS-PLUG-FILE-0013', 'No space left on device')
    return { uri: `file://${path}` }
  }

  function remove(path: string) {
    disk.free += entries.get(path)?.data.length ?? 0
    entries.delete(path)
  }

  const told = (path: string, { type, data, at }: Entry) => ({
    name: path.slice(path.lastIndexOf('/') + 1),
    type,
    size: data.length,
    mtime: at,
    ctime: at,
    uri: `file://${path}`,
  })

  return {
    readFile: (options) => ({ data: entryAt(pathOf(options), 'file').data }),
    writeFile: (options) => put(pathOf(options), String(options.data), options.recursive === true),
    // A missing file counts as empty, and missing folders are made without being asked for.
    appendFile: (options) =>
      void put(pathOf(options), (entries.get(pathOf(options))?.data ?? '') + String(options.data), true),
    deleteFile(options) {
      entryAt(pathOf(options), 'file')
      remove(pathOf(options))
    },
    rename({ from, to, directory, toDirectory = directory }) {
      const [source, target] = [
        pathOf({ path: from, directory }),
        pathOf({ path: to, directory: toDirectory }),
      ]
      // Source and target folder are both checked before anything moves, so a refused rename
      // leaves the file where it was.
      const entry = entryAt(source)
      entryAt(parentOf(target), 'directory')
      entries.delete(source)
      entries.set(target, entry)
    },
    mkdir: (options) => makeFolder(pathOf(options), options.recursive === true),
    rmdir(options) {
      const folder = pathOf(options)
      entryAt(folder, 'directory')
      // The slash at the end keeps neighbours out: 'DATA/ab' isn't inside 'DATA/a'.
      const inside = [...entries.keys()].filter((path) => path.startsWith(`${folder}/`))
      if (inside.length > 0 && !options.recursive) {
        throw new Refusal('OS-PLUG-FILE-0011', 'Folder is not empty.')
      }
      for (const path of [...inside, folder]) remove(path)
    },
    readdir(options) {
      const folder = pathOf(options)
      entryAt(folder, 'directory')
      return {
        files: [...entries]
          .filter(([path]) => parentOf(path) === folder)
          .map(([path, entry]) => told(path, entry)),
      }
    },
    stat: (options) => told(pathOf(options), entryAt(pathOf(options))),
    getUri: (options) => ({ uri: `file://${pathOf(options)}` }),
  }
}
