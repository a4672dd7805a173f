const DAY_MS = 86_400_000

/** A family with two heroes, a place and a shelf of stories; gives what page storage holds of it. @param {string} url @param {string} language */
export async function foundFamily(url, language) {
  const isRussian = language === 'ru'
  let token = ''
  token = (await send('POST', '/auth/device', {})).token
  const child = await send('POST', '/stories/cast', {
    kind: 'hero',
    role: 'girl',
    name: isRussian ? 'Мира' : 'Mira',
    born: `${new Date().getFullYear() - 5}-06-12`,
    likes: ['space', 'funny'],
  })
  const father = { kind: 'hero', role: 'dad', name: isRussian ? 'Папа' : 'Dad' }
  const cast = [child, await send('POST', '/stories/cast', father)]
  await send('POST', '/stories/cast', { kind: 'place', name: isRussian ? 'Дача' : 'The cottage' })
  await Promise.all(cast.map(({ id }) => send('POST', `/stories/cast/${id}/portrait`, {})))

  const storyOf = (/** @type {string} */ name) => `${name}-${isRussian ? 'ru' : 'en'}`
  await send('PUT', `/stories/${storyOf('mitten')}/mark`, { fav: true, score: 3 })
  // Too long ago to be offered on Home again.
  const at = Date.now() - 8 * DAY_MS
  const history = [
    { id: storyOf('tram-1'), at, page: 4, pages: 9, done: false },
    { id: storyOf('mitten'), at, page: 9, pages: 9, done: true },
    { id: storyOf('egg'), at, page: 3, pages: 10, done: false },
    { id: storyOf('hair'), at, page: 8, pages: 8, done: true },
  ]
  return { 'nuvika:token': token, 'stories.history': JSON.stringify(history) }

  /** @param {string} method @param {string} path @param {object} body */
  async function send(method, path, body) {
    const answer = await fetch(`${url}/api${path}`, {
      method,
      headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
      body: JSON.stringify(body),
    })
    if (!answer.ok) throw new Error(`${path}: ${answer.status} ${await answer.text()}`)
    return answer.status === 204 ? undefined : answer.json()
  }
}
