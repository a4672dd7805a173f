/** Page tests share one browser: none may find what an earlier file has left there, such as a write that waits. */

localStorage.clear()
sessionStorage.clear()
await Promise.all(
  (await indexedDB.databases()).map(
    ({ name = '' }) =>
      new Promise((resolve) => {
        const request = indexedDB.deleteDatabase(name)
        for (const end of ['success', 'error', 'blocked']) request.addEventListener(end, resolve)
      }),
  ),
)

export {}
