/** What a page of the app keeps, seen from the device around it. */

/** The system, or the family, empties what the page keeps. */
export async function forgetPage() {
  localStorage.clear()
  await new Promise((resolve) => {
    const request = indexedDB.deleteDatabase('nuvika-queue')
    request.onsuccess = resolve
    request.onerror = resolve
  })
}

/** Whether the shell's store took everything; a page that had to open without it keeps the rest until later. */
export const isAllInShell = () => localStorage.getItem('nuvika.unsaved') === null

/** Whether the page's second copy of the queue is as new as the first. */
export async function hasWholeCopy(): Promise<boolean> {
  // Of a diary that is on its way to another account there is no second note.
  if (localStorage.getItem('nuvika.merging') !== null) return false
  // The database was too slow for what the page wrote last.
  if (localStorage.getItem('nuvika:queue.open') !== null) return false
  const rev = Number(localStorage.getItem('nuvika:queue.rev'))
  return new Promise((resolve) => {
    const request = indexedDB.open('nuvika-queue', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('q')
    request.onerror = () => resolve(false)
    request.onsuccess = () => {
      const reading = request.result.transaction('q').objectStore('q').get('nuvika:queue')
      reading.onsuccess = () => {
        request.result.close()
        resolve(reading.result?.rev === rev)
      }
    }
  })
}
