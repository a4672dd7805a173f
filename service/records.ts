import { libraryFile } from './files.ts'

/** Reads the records of a folder, each once. The sample library is ours, so they are taken as they are. */
export function recordsIn<T>(folder: string) {
  const kept = new Map<string, Promise<T | undefined>>()
  return (name: string) => {
    const known = kept.get(name)
    if (known) return known
    const reading = readRecord<T>(folder, name)
    kept.set(name, reading)
    return reading
  }
}

async function readRecord<T>(folder: string, name: string): Promise<T | undefined> {
  const bytes = await libraryFile(folder, `${name}.json`)
  return bytes && JSON.parse(new TextDecoder().decode(bytes))
}
