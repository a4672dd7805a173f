import { useEffect, useState } from 'preact/hooks'
import {
  APP_STORE_LINKS,
  DOWNLOAD_PAGE,
  FAMILY_STORE_LINKS,
  STORE_LOOKUP,
  siteOrigin,
} from '../../../../shared/site/site'
import { installStore, isNative, platform } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { reviewPlugin } from '../../../core/platform/native/review'
import { safeDiffers, safeSet } from '../../../core/platform/storage'

/** A newer build of the app. */
export type AppUpdate = {
  from: 'appStore' | 'play' | 'rustore' | 'appGallery' | 'apk'
  code: number
  /** Opens the store's page at once, without an update inside the app. */
  direct?: boolean
}

const SEEN = 'nuvika.upd.seen'
const nameOf = ({ from, code }: AppUpdate) => `${from}:${code}`

export const isUpdateUnseen = (update: AppUpdate) => safeDiffers(SEEN, nameOf(update))
export const markUpdateSeen = (update: AppUpdate) => safeSet(SEEN, nameOf(update))

let search: Promise<AppUpdate | undefined> | undefined

/** The update that the store holds for this app; looked for once a run. */
export function useUpdate(): AppUpdate | undefined {
  const [update, setUpdate] = useState<AppUpdate>()
  useEffect(() => {
    search ??= quietly(findUpdate)
    void search.then(setUpdate)
  }, [])
  return update
}

async function findUpdate(): Promise<AppUpdate | undefined> {
  if (platform() === 'ios') return findInAppStore()
  if (platform() !== 'android') return undefined
  const store = await installStore()
  if (store === 'appGallery') return undefined
  const code = (await quietly(() => reviewPlugin.update()))?.code
  return code ? { from: store === 'play' ? 'play' : 'rustore', code } : undefined
}

async function findInAppStore(): Promise<AppUpdate | undefined> {
  const id = APP_STORE_LINKS.appStore?.replace(/^.*id/, '')
  if (!id) return undefined
  const installed = (await quietly(() => AppPlugin.getInfo()))?.version
  const offered = await quietly(() => versionInAppStore(id))
  if (!installed || !offered || !isNewerVersion(offered, installed)) return undefined
  return { from: 'appStore', code: Number(offered.replace(/\D/g, '')) }
}

async function versionInAppStore(id: string): Promise<string | undefined> {
  const response = await fetch(`${STORE_LOOKUP}?id=${encodeURIComponent(id)}`)
  const answer: { results?: { version?: string }[] } = response.ok ? await response.json() : {}
  return answer.results?.[0]?.version
}

export function isNewerVersion(version: string, than: string): boolean {
  const parts = (text: string) => text.split('.').map((part) => Number(part) || 0)
  const [ours, theirs] = [parts(version), parts(than)]
  const differing = Array.from(
    { length: Math.max(ours.length, theirs.length) },
    (_, at) => (ours[at] ?? 0) - (theirs[at] ?? 0),
  ).find((difference) => difference !== 0)
  return (differing ?? 0) > 0
}

/** Where an offered update is to be had: this app's page in that store, else the family app's. */
export function updateLink(from: AppUpdate['from']): string {
  if (from === 'apk') return `${siteOrigin()}/apk`
  return APP_STORE_LINKS[from] || FAMILY_STORE_LINKS[from] || DOWNLOAD_PAGE
}

/** Where a build that may no longer run is replaced: only this very app helps, and there must be a way. */
export const replacementLink = (store: string | undefined): string =>
  (store && APP_STORE_LINKS[store]) || DOWNLOAD_PAGE

/** Some stores update an app from inside; answers whether this one did. */
export async function updateInPlace(from: string | undefined): Promise<boolean> {
  if (!isNative() || (from !== 'play' && from !== 'rustore')) return false
  return (await quietly(() => reviewPlugin.startUpdate()))?.done === true
}
