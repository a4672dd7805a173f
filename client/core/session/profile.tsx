import { Capacitor } from '@capacitor/core'
import { type ComponentChildren, createContext } from 'preact'
import { useContext, useEffect, useMemo, useRef, useState } from 'preact/hooks'
import { isNative, isUuid } from '../platform/app'
import { pause, quietly } from '../platform/jobs'
import { isRecord, listOf, parseJson, recordOf } from '../platform/outside'
import { applyPause } from '../platform/pause'
import { steadyNow } from '../platform/steadyClock'
import { safeGet, safeSet } from '../platform/storage'
import { api, guestWriteOpen, setCurrentBabyId, setReadOnly, withGuestRole } from '../request/api'
import { ApiError, unreadableAnswer } from '../request/errors'
import { isAnythingQueued, queueRevision, sendWaiting } from '../sync/occasions'
import { isLanguage, saveLanguage } from '../text/catalogue'
import { openDiaryOf } from './diaryIdentity'
import { type LoadedProfile, loadedProfile } from './loadedProfile'
import { isMigrating, setShared } from './modes'
import { clearBrokenMove } from './moveLock'
import { refusal } from './refusal'
import { getToken, setToken, showFamilyOf, signOutIdentity, takeOwnToken } from './token'

export type Baby = { id: string; name?: string; birthDate?: string; gender?: string }

/** The signed-in profile, as the service answers it. */
export type Me = {
  /** The diary space that the account belongs to. */
  spaceId?: string
  user: { id: string; name?: string; loginEmail?: string | null; social?: string[] }
  babies: Baby[]
  role?: string
  writeUntil?: string | null
  shared?: boolean
  /** Since when the family wants no reminders. */
  pause?: { at: string; by?: string; byName?: string } | null
  lang?: string
  /** What the family's diary can do beyond the usual. */
  features?: Record<string, unknown>
  /** What each child's scene shows, by the child's id. */
  scene?: Record<string, unknown>
  /** Unread messages in the support chat. */
  mail?: number
  /** When the service wants the app to ask for a store review. */
  review?: string | null
}

/** Who can open an account: only this `device`, whoever has its address or provider, or other phones of the family. */
type Opener = 'unknown' | 'device' | 'address' | 'provider' | 'phones'

/**
 * Asked before anything is saved, moved, left or deleted: what only this device can open is lost without it. Nobody
 * knows before the profile is here.
 */
export function openerOf(me: Me | null): Opener {
  if (!me) return 'unknown'
  if (me.user.loginEmail) return 'address'
  if (me.user.social?.length) return 'provider'
  return me.babies.length > 0 || me.shared ? 'phones' : 'device'
}

export type Auth = {
  me: Me | null
  baby: Baby | null
  select: (babyId: string) => void
  /** The first load is running and there was no kept profile to show. */
  loading: boolean
  /** Loads the profile from the service; a quiet load redraws only when something changed. */
  reload: (options?: { quiet?: boolean }) => Promise<Me | null>
  patchMe: (change: (me: Me) => Me) => void
  /** Drops the profile from memory only. */
  forgetMe: () => void
  /**
   * Fails with `LogoutPending` while writes wait that only this device knows, unless they may be given up
   * (`discard`), or their account is gone (`deleted`).
   */
  logout: (options?: { deleted?: boolean; discard?: boolean }) => Promise<void>
}

const CACHED_ME = 'nuvika.me'
const CHOSEN_BABY = 'nuvika.baby'

/** So late at most a busy browser shows one page what another one has written. */
const SEEN_AFTER_MS = 1_000

const AuthContext = createContext<Auth | null>(null)

export function useAuth(): Auth {
  const auth = useContext(AuthContext)
  if (!auth) throw new Error('useAuth вне AuthProvider')
  return auth
}

const nothing = () => {}

/** The profile's children, for the pickers; empty outside the provider. */
export function useKids(): { kids: Baby[]; baby: Baby | null; select: (babyId: string) => void } {
  const auth = useContext(AuthContext)
  return { kids: auth?.me?.babies ?? [], baby: auth?.baby ?? null, select: auth?.select ?? nothing }
}

export function AuthProvider({ children }: { children: ComponentChildren }) {
  const [me, setMe] = useState(() => {
    showFamilyOf(getToken())
    return readCachedMe()
  })
  const [loading, setLoading] = useState(me === null)
  const [babyId, setBabyId] = useState(() => safeGet(CHOSEN_BABY))
  const current = useRef(me)
  const lastShown = useRef('')

  const baby = me?.babies.find((one) => one.id === babyId) ?? me?.babies[0] ?? null
  const isReader = me?.role === 'guest' && !guestWriteOpen(me)
  setCurrentBabyId(baby?.id ?? null)
  setReadOnly(isReader)

  const actions = useMemo(() => {
    const show = (next: Me | null) => {
      current.current = next
      setMe(next)
    }

    const forget = () => {
      showFamilyOf(null)
      lastShown.current = ''
      show(null)
    }

    async function load(quiet: boolean): Promise<Me | null> {
      if (isNative() && !getToken()) {
        forget()
        return null
      }
      await clearBrokenMove()
      if (isMigrating()) return readCachedMe()
      const token = getToken()
      try {
        const { profile, ...loaded } = await fetchMe()
        if (getToken() !== token) return load(quiet)
        if (isMigrating()) return readCachedMe()
        openDiaryOf(profile)
        showFamilyOf(token)
        applyPause(profile.pause)
        void sendWaiting()
        if (isNative()) void startPush()
        const text = JSON.stringify(profile)
        if (!quiet || text !== lastShown.current) {
          lastShown.current = text
          show(profile)
          safeSet(CACHED_ME, text)
          setShared(profile.shared === true)
          if (isLanguage(profile.lang) && !hasLanguageOfPhone()) saveLanguage(profile.lang)
        }
        // Whoever follows the account goes on with the session that it keeps.
        void adoptSession()
          .catch((error) => console.error('Сессия не обменялась:', error))
          .then(() => loadedProfile.set(loaded))
        return profile
      } catch (error) {
        // An answer to an earlier sign-in says nothing about this one.
        if (getToken() !== token) return load(quiet)
        if (isRefused(error)) {
          const wasSignedIn = isAnythingToForget()
          if (wasSignedIn && !(await isStillOpen(token))) return load(quiet)
          // Only the service can find an account again that nobody else opens.
          const isFinal = openerOf(current.current ?? readCachedMe()) !== 'device'
          forget()
          if (wasSignedIn) {
            setToken(null)
            refusal.set(isFinal ? 'ended' : 'lost')
            // At once: the rest has to be fetched first.
            void quietly(() => signOutIdentity(isFinal))
            await quietly(async () => (await import('./ending')).endRefusedSession())
          }
          return null
        }
        if (!current.current) {
          showFamilyOf(token)
          show(readCachedMe())
        }
        throw error
      }
    }

    return {
      select(id: string) {
        safeSet(CHOSEN_BABY, id)
        setBabyId(id)
      },
      reload: ({ quiet = false } = {}) => load(quiet).finally(() => setLoading(false)),
      patchMe(change: (me: Me) => Me) {
        if (!current.current) return
        const next = change(current.current)
        safeSet(CACHED_ME, JSON.stringify(next))
        applyPause(next.pause)
        show(next)
      },
      forgetMe: forget,
      logout: async (...options: Parameters<Auth['logout']>) =>
        (await import('./ending')).logOut(forget, ...options),
    }
  }, [])

  useEffect(() => {
    document.documentElement.classList.toggle('guest', isReader)
  }, [isReader])

  useEffect(() => {
    actions.reload().catch((error) => console.error('Не удалось проверить вход:', error))
  }, [actions])

  useEffect(() => {
    if (!isNative()) return
    const watching = quietly(async () => (await import('./push')).watchPushSync())
    return () => void watching.then((stop) => stop?.())
  }, [])

  const auth = useMemo(() => ({ me, baby, loading, ...actions }), [me, baby, loading, actions])
  return <AuthContext.Provider value={auth}>{children}</AuthContext.Provider>
}

/** The profile of the last run. */
export const readCachedMe = (): Me | null => profileIn(parseJson(safeGet(CACHED_ME))) ?? null

/** Android keeps a language for this app, and that one is followed: the account may have another phone's. */
const hasLanguageOfPhone = () => isNative() && Capacitor.isPluginAvailable('AppLang')

let hasAdopted = false

/**
 * Whether a session that an answer ends or replaces is still the open one: another page may have signed in a moment
 * ago, and the new session would be lost.
 */
async function isStillOpen(token: string | null): Promise<boolean> {
  if (!isNative() && getToken() === token) await pause(SEEN_AFTER_MS)
  return getToken() === token
}

/** Exchanges the session token for one of this install, once a run. */
export async function adoptSession() {
  const token = getToken()
  if (hasAdopted || !token || token === 'local') return
  hasAdopted = true
  const answer = recordOf(await api('/auth/sessions/adopt', { method: 'POST' }))
  if (typeof answer.token === 'string' && answer.token && (await isStillOpen(token)))
    takeOwnToken(answer.token)
}

/** The profile as the family left it, and what the service answered. */
async function fetchMe(isAgain = false): Promise<LoadedProfile & { profile: Me }> {
  const isVisible = document.visibilityState === 'visible'
  const session = getToken()
  const askedAt = steadyNow()
  const revision = queueRevision()
  const answer = await api('/me', { headers: { 'X-App-Visible': isVisible ? '1' : '0' } })
  const profile = profileIn(answer)
  if (!profile) throw unreadableAnswer()
  const hasWritten = isAnythingQueued() || queueRevision() !== revision
  if (hasWritten && !isAgain && (await hasSentSetting(profile, askedAt))) return fetchMe(true)
  const shown = hasWritten ? await withWrites(profile, askedAt) : profile
  return { session, answer, askedAt, profile: withGuestRole(shown) }
}

/** What has arrived since the profile was asked for waits no longer, and may be missing in the answer. */
async function hasSentSetting({ babies }: Me, askedAt: number): Promise<boolean> {
  const sent = await quietly(async () => (await import('../sync/recent')).takenSince(askedAt))
  // Entries are no part of it; settings go by words, and those of a child by the child.
  return sent?.some((id) => !isUuid(id) || babies.some((baby) => baby.id === id)) ?? false
}

/** A setting that was changed without a connection must not jump back, and a new child must not vanish. */
async function withWrites(profile: Me, askedAt: number): Promise<Me> {
  const shown = await quietly(async () => {
    const { keepQueuedBabies, overlayQueuedPatches } = await import('../sync/overlay')
    return overlayQueuedPatches(keepQueuedBabies(profile, askedAt))
  })
  return shown ?? profile
}

const startPush = () =>
  import('./push')
    .then((push) => push.startPush())
    .catch((error) => console.error('Токен пуша не ушёл:', error))

/** The profile in an answer or a kept copy; nothing when no screen could do with it. */
function profileIn(value: unknown): Me | undefined {
  if (!isRecord(value)) return undefined
  const profile = { ...value, babies: listOf(value.babies).filter(isBaby) }
  return isProfile(profile) ? profile : undefined
}

const isProfile = (value: Record<string, unknown>): value is Me => isRecord(value.user)
const isBaby = (value: unknown): value is Baby => isRecord(value) && typeof value.id === 'string'

function isRefused(error: unknown): boolean {
  if (!(error instanceof ApiError) || isMigrating()) return false
  return (error.status === 401 || error.status === 403) && !error.generic && error.code !== 'readOnly'
}

/** A family that never signed in is refused at every start, and has nothing to lose by it. */
const isAnythingToForget = () => Boolean(getToken()) || safeGet(CACHED_ME) !== null || isAnythingQueued()
