/**
 * Answers requests for the family's diary inside the page, exactly as the service does.
 * Reads run at once; writes run one after the other, and each is kept whole or not at all.
 */

import * as z from 'zod/mini'
import { inTurn } from '../../core/platform/jobs'
import { recordOf } from '../../core/platform/outside'
import { currentLang, hasTextKey, isLanguage, translate } from '../../core/text/catalogue'
import type { TextKey } from '../../core/text/lookup'
import { loadDiaryTexts } from '../texts'
import { type Diary, type DiaryStore, diaryOnDevice, withDraft } from './draft'

export type LocalRequest = {
  /** The path in pieces, without `/api`. */
  parts: string[]
  query: URLSearchParams
  /** The parsed JSON, or null. */
  body: unknown
  /** The one present of this request, in ms. */
  now: number
  diary: Diary
  /** Where the diary is kept, for a read that has something to write first. */
  store: DiaryStore
}

type Handler = (request: LocalRequest) => Promise<Response> | Response
type LocalRoute = { method: string; path: string; run: Handler; hasWords: boolean }

// ---- Answers ----

export const jsonResponse = (value: unknown, status = 200): Response =>
  status === 204
    ? new Response(null, { status })
    : new Response(JSON.stringify(value), { status, headers: { 'Content-Type': 'application/json' } })

type Extra = Record<string, unknown>

export const errorResponse = (status: number, code: TextKey, extra?: Extra): Response =>
  jsonResponse({ message: translate(code), code, ...extra }, status)

/** Ends a handler with an error answer; nothing that it changed is kept. */
export class Refusal extends Error {
  override name = 'Refusal'

  constructor(
    readonly status: number,
    readonly code: TextKey,
    readonly extra?: Extra,
  ) {
    super(code)
  }
}

function answerTo(failure: unknown): Response {
  if (failure instanceof Refusal) return errorResponse(failure.status, failure.code, failure.extra)
  if (failure instanceof z.core.$ZodError) {
    const said = failure.issues[0]?.message
    return errorResponse(400, said && hasTextKey(said) ? said : 'err.invalid')
  }
  console.error('Дневник не ответил:', failure)
  return errorResponse(500, 'err.server')
}

// ---- Routes ----

export const localRoutes: LocalRoute[] = []

/** A piece of the path that begins with `:` stands for any one piece. */
export function registerHandler(method: string, path: string, run: Handler, hasWords = false) {
  if (localRoutes.some((route) => route.method === method && route.path === path)) {
    throw new Error(`Ручка уже зарегистрирована: ${method} ${path}`)
  }
  localRoutes.push({ method, path, run, hasWords })
}

/** The same for a route that answers, or writes down, texts of the diary: they are there when it runs. */
export const registerTeller = (method: string, path: string, run: Handler) =>
  registerHandler(method, path, run, true)

/** In the language of the screen, and in the one that the family has chosen for its tables. */
async function loadWords(diary: Diary) {
  const { lang } = recordOf(await diary.meta('user'))
  const languages = new Set([currentLang, isLanguage(lang) ? lang : currentLang])
  await Promise.all([...languages].map((one) => loadDiaryTexts(one)))
}

function matchesPattern(path: string, parts: string[]): boolean {
  const pattern = path.split('/')
  return (
    pattern.length === parts.length &&
    pattern.every((piece, index) => piece.startsWith(':') || piece === parts[index])
  )
}

// ---- Writes in turn ----

let writes = 0

/** Rises when a write is asked for, and again when it has ended. */
export const writeCount = () => writes

export const bumpWriteCount = () => {
  writes += 1
}

const chain = inTurn()

/** Runs between the writes of this page, and of other pages that are open on this diary. */
export const runSerialized = <Result>(job: () => Promise<Result>): Promise<Result> =>
  chain(() => (globalThis.navigator?.locks ? navigator.locks.request('nuvika:diary', job) : job()))

/** Changes the diary between two writes. */
export const changeDiary = <Answer>(job: (diary: Diary) => Promise<Answer>, store = diaryOnDevice) =>
  runSerialized(() => withDraft(store, job))

// ---- Requests ----

type LocalInit = { method?: string; body?: unknown }

/** Rejects only when the body is no JSON. */
export async function dispatchLocal(
  url: string,
  init: LocalInit = {},
  store: DiaryStore = diaryOnDevice,
): Promise<Response> {
  const { pathname, searchParams: query } = new URL(url, 'http://diary')
  const parts = pathname
    .replace(/^\/api(?=\/|$)/, '')
    .split('/')
    .filter(Boolean)
  const method = (init.method ?? 'GET').toUpperCase()
  const body: unknown = typeof init.body === 'string' ? JSON.parse(init.body) : null

  const route = localRoutes.find((one) => one.method === method && matchesPattern(one.path, parts))
  if (!route) return errorResponse(500, 'err.server')

  const run = async () => {
    try {
      return await withDraft(
        store,
        async (diary) => {
          if (route.hasWords) await loadWords(diary)
          return route.run({ parts, query, body, now: Date.now(), diary, store })
        },
        (answer) => method !== 'GET' && answer.ok,
      )
    } catch (failure) {
      return answerTo(failure)
    }
  }
  if (method === 'GET') return run()
  bumpWriteCount()
  return runSerialized(run).finally(bumpWriteCount)
}
