/** Keeps the service informed under which token this phone can be notified. A browser has none. */

import type { PluginListenerHandle } from '@capacitor/core'
import { isNative, platform } from '../platform/app'
import { inTime, quietly } from '../platform/jobs'
import { AppPlugin } from '../platform/native/app'
import { PushNotifications } from '../platform/native/push'
import { safeGet, safeRemove, safeSet } from '../platform/storage'
import { readWidgetPushToken } from '../platform/widget'
import { api } from '../request/api'
import { translate } from '../text/catalogue'
import { storedChatToken } from './chatCredential'
import { getMode } from './modes'
import { getToken } from './token'

const ACCEPTED_TOKEN = 'nuvika.pushToken'
const REGISTRATION_LIMIT_MS = 15_000
const UNREGISTER_LIMIT_MS = 4_000
/** From this build on, the shell can show what a silent notification brings. */
const REFRESH_BUILD = 5547

/** The account that is notified. */
const pushAccount = () => (getMode() === 'cloud' ? getToken() : storedChatToken())

export const pushSupported = () => isNative()

export const pushPermission = async () => (await PushNotifications.checkPermissions()).receive

/** Asks whether the app may notify. */
export async function requestPushPermission(): Promise<boolean> {
  if (!pushSupported()) return false
  const { receive } = await PushNotifications.requestPermissions()
  if (receive !== 'granted') return false
  syncSoon(startPush)
  return true
}

let isEnabled = false
let isWithdrawing = false
/** Somebody has signed in while the phone was still being taken from the account before. */
let isStartWanted = false
/** Raised by a withdrawal: what began before it must change nothing any more. */
let generation = 0

/** The newest token that the phone has told. */
let phoneToken: string | undefined
let lastSent: { account: string; token: string } | undefined

export async function startPush(): Promise<void> {
  if (!pushSupported()) return
  isStartWanted = isWithdrawing
  if (isWithdrawing) return
  isEnabled = true
  await syncPushToken(true)
}

function syncSoon(job: () => Promise<void>) {
  job().catch((error: unknown) => console.error('Токен пуша не ушёл:', error))
}

/** Tells the service again whenever the family comes back; answers how to stop. */
export function watchPushSync(): () => void {
  if (!pushSupported()) return () => {}
  const sync = () => {
    if (isEnabled && !isWithdrawing) syncSoon(() => syncPushToken(true))
  }
  const onVisible = () => document.visibilityState === 'visible' && sync()
  addEventListener('online', sync)
  document.addEventListener('visibilitychange', onVisible)
  const listening = AppPlugin.addListener('appStateChange', ({ isActive }) => isActive && sync())
  listening.catch((error: unknown) => console.error('Не удалось следить за возвратом для пуша:', error))
  syncSoon(startPush)
  return () => {
    removeEventListener('online', sync)
    document.removeEventListener('visibilitychange', onVisible)
    void quietly(async () => (await listening).remove())
  }
}

// ---- One sync at a time ----

let running: Promise<void> | undefined
let isForcedNext = false

/** A forced sync has the phone register anew, even when a token is known. */
function syncPushToken(isForced: boolean): Promise<void> {
  const account = pushAccount()
  if (!isEnabled || isWithdrawing || !account) return Promise.resolve()
  if (running) {
    isForcedNext ||= isForced
    return running
  }
  running = sync(account, isForced).finally(() => {
    running = undefined
    const isWanted = isForcedNext
    isForcedNext = false
    if (isWanted) syncSoon(() => syncPushToken(true))
  })
  return running
}

async function sync(account: string, isForced: boolean) {
  const started = generation
  const isValid = () => generation === started && pushAccount() === account
  await listenForTokens()
  await createChannels()
  const widget = await readWidgetPushToken()
  if (!isValid()) return
  if (isForced || !phoneToken) await registration()
  const build = await quietly(async () => Number((await AppPlugin.getInfo()).build))
  const facts = { platform: platform(), refresh: (build ?? 0) >= REFRESH_BUILD, ...(widget && { widget }) }

  while (isValid() && phoneToken) {
    const token = phoneToken
    lastSent = { account, token }
    try {
      await callService('POST', account, { token, ...facts })
    } catch (error) {
      if (!isValid() || phoneToken === token) throw error
      continue
    }
    if (!isValid()) return
    safeSet(ACCEPTED_TOKEN, token)
    if (phoneToken === token) return
  }
}

/** Whoever leaves can't wait long for the withdrawal. */
const callService = (method: 'POST' | 'DELETE', account: string, body: object) =>
  api(
    '/me/push/token',
    { method, headers: { Authorization: `Bearer ${account}` }, body: JSON.stringify(body) },
    { chat: true, quick: method === 'DELETE' },
  )

async function createChannels() {
  if (platform() !== 'android') return
  await PushNotifications.createChannel({
    id: 'stories',
    name: translate('st.realm.pushTitle'),
    importance: 4,
    visibility: 1,
  })
}

// ---- Tokens of the phone ----

let listening: Promise<unknown> | undefined

function listenForTokens() {
  listening ??= PushNotifications.addListener('registration', ({ value }) => {
    phoneToken = value
    if (!running) syncSoon(() => syncPushToken(false))
  }).catch((error: unknown) => {
    listening = undefined
    throw error
  })
  return listening
}

let cancelRegistration: (() => void) | undefined

/** Has the phone tell its token anew. */
async function registration(): Promise<string> {
  let timer: ReturnType<typeof setTimeout> | undefined
  let handles: Promise<PluginListenerHandle>[] = []
  let isWaiting = true
  try {
    return await new Promise<string>((resolve, reject) => {
      timer = setTimeout(() => reject(new Error(translate('err.network'))), REGISTRATION_LIMIT_MS)
      cancelRegistration = () => reject(new Error('Push registration cancelled'))
      handles = [
        PushNotifications.addListener('registration', ({ value }) => resolve(value)),
        PushNotifications.addListener('registrationError', ({ error }) => reject(new Error(error))),
      ]
      Promise.all(handles)
        .then(() => (isWaiting ? PushNotifications.register() : undefined))
        .catch(reject)
    })
  } finally {
    isWaiting = false
    clearTimeout(timer)
    cancelRegistration = undefined
    for (const handle of handles) void quietly(async () => (await handle).remove())
  }
}

// ---- Leaving an account ----

/** Takes this phone's tokens away from an account, the current one unless told otherwise. */
export async function unregisterPush(from?: string): Promise<void> {
  const account = from ?? pushAccount()
  if (!pushSupported() || !account) return
  const isCurrent = account === pushAccount()
  if (isCurrent) {
    isEnabled = false
    isWithdrawing = true
    isStartWanted = false
    generation++
    isForcedNext = false
    cancelRegistration?.()
  }
  try {
    await quietly(() => running)
    for (const token of await tokensOf(account)) await callService('DELETE', account, { token })
    if (!from) safeRemove(ACCEPTED_TOKEN)
  } catch (error) {
    if (isCurrent) await inTime(quietly(giveUpTokens), UNREGISTER_LIMIT_MS, undefined)
    throw error
  } finally {
    if (lastSent?.account === account) lastSent = undefined
    if (isCurrent) {
      isWithdrawing = false
      if (isStartWanted) syncSoon(startPush)
    }
  }
}

/**
 * The service doesn't know that the family has left, and would go on notifying this phone. The phone gives up its
 * token by itself; whoever signs in next has it register anew.
 */
async function giveUpTokens() {
  await PushNotifications.unregister()
  phoneToken = undefined
  safeRemove(ACCEPTED_TOKEN)
}

async function tokensOf(account: string): Promise<string[]> {
  const sent = lastSent?.account === account ? lastSent.token : undefined
  const known = [safeGet(ACCEPTED_TOKEN), phoneToken, sent].filter((token) => !!token)
  if (known.length > 0) return [...new Set(known)].filter((token) => typeof token === 'string')
  return (await pushPermission()) === 'granted' ? [await registration()] : []
}
