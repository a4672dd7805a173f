/**
 * Reads a story aloud in the built app and measures how long after its moment each word is marked.
 * Without `seconds` the whole story is heard.
 * @param {import('playwright').Browser} browser
 * @param {{ url: string, speed: number, seconds?: number }} options
 */
export async function measureSpokenWords(browser, { url, speed, seconds = Number.POSITIVE_INFINITY }) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'en-US' })
  await context.addInitScript(prepare, String(speed))
  const page = await context.newPage()
  const story = page.waitForResponse((answer) => /\/api\/stories\/[\w-]+-en\?day=/.test(answer.url()))
  await page.goto(url)
  await page.getByText('The hedgehog who').first().click()
  const { audio } = await (await story).json()
  await page.getByRole('button', { name: 'Listen', exact: true }).click()
  const marked = await page.evaluate(watchWords, seconds * 1000)
  await context.close()
  return judge(marked, startsOf(audio[0]), speed)
}

/** @param {string} speed */
function prepare(speed) {
  localStorage.setItem('stories.welcomed', '1')
  localStorage.setItem('st.whatsNew.guide', '1000')
  localStorage.setItem('stories.speed', speed)
  const makeAudio = window.Audio
  window.Audio = new Proxy(makeAudio, {
    construct: (target, args) => {
      const audio = Reflect.construct(target, args)
      Object.assign(window, { narration: audio })
      return audio
    },
  })
}

/**
 * The narration's position whenever another word was marked.
 * @param {number} limitMs
 * @returns {Promise<number[]>}
 */
function watchWords(limitMs) {
  const audio = /** @type {{ narration: HTMLAudioElement }} */ (/** @type {unknown} */ (window)).narration
  return new Promise((resolve) => {
    /** @type {number[]} */
    const marked = []
    /** @type {Element | null} */
    let last = null
    const watcher = new MutationObserver(() => {
      const word = document.querySelector('[class*="_now"]')
      if (word && word !== last) marked.push(audio.currentTime)
      last = word
    })
    watcher.observe(document.body, { subtree: true, childList: true, attributeFilter: ['class'] })
    const finish = () => {
      watcher.disconnect()
      resolve(marked)
    }
    audio.addEventListener('ended', finish)
    if (Number.isFinite(limitMs)) setTimeout(finish, limitMs)
  })
}

/** @param {{ marks: number[], words: number[][] }} track */
const startsOf = ({ marks, words }) =>
  marks.flatMap((mark, line) => (words[line] ?? []).map((word) => (mark + word) / 1000))

/** The audio clock is not quite even: a word may be marked a hair before its moment. */
const EARLY_S = 0.02

/** @param {number[]} marked @param {number[]} starts @param {number} speed */
function judge(marked, starts, speed) {
  const late = marked
    .map((at) => ((at - (starts.findLast((start) => start <= at + EARLY_S) ?? at)) * 1000) / speed)
    .sort((one, other) => one - other)
  const share = (/** @type {number} */ part) => Math.round(late[Math.floor((late.length - 1) * part)] ?? 0)
  return { words: late.length, medianMs: share(0.5), most95Ms: share(0.95), latestMs: share(1) }
}
