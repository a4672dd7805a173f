import type { Page } from 'playwright'
import type { openApp } from './app'

type App = Pick<Awaited<ReturnType<typeof openApp>>, 'service' | 'url'>
type Family = {
  hero: string
  /** Those of its diary, which only the family app deletes. */
  children?: { name: string; birthDate: string; sex: string }[]
  /** Without an address, nobody but its device can open the account. */
  isSaved?: boolean
}

/** An account with a hero and a story about it; `words` are what would tell of the family on a device. */
export async function newFamily({ service, url }: App, { hero, children = [], isSaved = true }: Family) {
  const { id, token } = service.familyApp.openAccount({ children })
  const ask = async (path: string, body?: object, more: Record<string, string> = {}) => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}`, ...more }
    const method = body ? 'POST' : 'GET'
    const answer = await fetch(`${url}/api${path}`, { method, headers, body: JSON.stringify(body) })
    return answer.status === 204 ? {} : answer.json()
  }
  const email = `${hero.toLowerCase()}@example.com`
  if (isSaved) {
    await ask('/me/email/start', { email })
    await ask('/me/email/confirm', { code: service.mailedCode(email) })
  }
  const girl = { kind: 'hero', name: hero, role: 'girl', born: '2022-03-04', likes: ['sea'] }
  const { id: heroId } = await ask('/stories/cast', girl)
  const order = { age: 4, minutes: 3, heroes: [heroId], mode: 'narrator', reader: 'narrator', lang: 'en' }
  const story = await ask('/stories', order)
  return { id, token, ask, email, story, words: [hero, email, id, token, heroId, story.id] }
}

/**
 * The places on this device that still know one of these words. Not counted is the one that knows accounts by their ids
 * so that nobody is offered them any more.
 */
export const tracesOf = (page: Page, words: string[]): Promise<string[]> =>
  page.evaluate(async (family) => {
    const answerOf = (request: IDBRequest) =>
      new Promise<unknown>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result)
        request.onerror = () => reject(request.error)
      })
    const texts = new Map([
      ['page', document.body.textContent ?? ''],
      ...Object.entries(localStorage),
      ...Object.entries(sessionStorage),
    ])
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await answerOf(indexedDB.open(name))
      if (!(database instanceof IDBDatabase)) continue
      for (const store of database.objectStoreNames) {
        const rows = database.transaction(store).objectStore(store)
        const content = await Promise.all([answerOf(rows.getAllKeys()), answerOf(rows.getAll())])
        texts.set(name, `${texts.get(name)}${JSON.stringify(content)}`)
      }
      database.close()
    }
    for (const name of await caches.keys()) texts.set(`cache ${name}`, family.join())

    const phone = Reflect.get(window, 'Capacitor')
    if (phone?.PluginHeaders) {
      const ask = (plugin: string, method: string, options = {}) =>
        phone.nativePromise(plugin, method, options)
      const keep = (place: string, content: unknown) => texts.set(place, JSON.stringify(content))
      for (const store of ['state', 'system', 'merge', 'photos']) {
        const { rows = [] } = await ask('DiaryStorage', 'read', { store })
        for (const row of rows) keep(`${store} ${row.key}`, row)
      }
      keep('identity', await ask('DiaryStorage', 'identity'))
      const { keys = [] } = await ask('SecureStorage', 'internalGetPrefixedKeys', { prefix: '' })
      for (const prefixedKey of keys)
        keep(prefixedKey, await ask('SecureStorage', 'internalGetItem', { prefixedKey }))
      keep('notices', await ask('LocalNotifications', 'getPending'))
      const look = async (directory: string, path: string) => {
        const { files = [] } = await ask('Filesystem', 'readdir', { directory, path })
        for (const { name, type } of files) {
          const file = path ? `${path}/${name}` : name
          if (type === 'directory') await look(directory, file)
          else texts.set(`${directory}/${file}`, file)
        }
      }
      for (const directory of ['CACHE', 'DATA', 'LIBRARY_NO_CLOUD']) await look(directory, '')
    }
    // While the phone's own store gives no answer, page storage has it.
    for (const place of ['state nuvika.left', 'nuvika.left']) texts.delete(place)
    return [...texts].flatMap(([place, text]) =>
      family.some((word) => place.includes(word) || text.includes(word)) ? [place] : [],
    )
  }, words)

/** What a plugin of the phone answers now. */
export const askPhone = (page: Page, plugin: string, method: string, options = {}): Promise<unknown> =>
  page.evaluate(([name, call, wish]) => Reflect.get(window, 'Capacitor').nativePromise(name, call, wish), [
    plugin,
    method,
    options,
  ] as const)
