/** What reports tell of a device's storage: roughly how much, and how old. */

import { Filesystem } from '@capacitor/filesystem'
import { quietly } from '../platform/jobs'
import { BACKUP_FILES } from '../storage/backupFiles'
import type { Place } from '../storage/wholeFile'
import { ageBucket } from './reportSchema'

/** A size in steps of its unit, such as `<10K`. */
function sizeBucket(bytes: number | undefined, unit: number, steps: readonly number[], suffix: string) {
  if (bytes === undefined) return '?'
  const step = steps.find((limit) => bytes < limit * unit)
  return step === undefined ? `${steps.at(-1)}+${suffix}` : `<${step}${suffix}`
}

/** How old and how large the copies of a diary are that lives on this phone alone. */
export async function backupSigns() {
  const statOf = (place: Place) => quietly(() => Filesystem.stat(place))
  const [main, spare] = await Promise.all([statOf(BACKUP_FILES.main), statOf(BACKUP_FILES.spare)])
  const ageOf = (file: typeof main) => {
    if (!file) return 'none'
    return Number.isFinite(file.mtime) ? ageBucket(Date.now() - file.mtime) : '?'
  }
  const size = sizeBucket((main ?? spare)?.size, 1_024, [10, 100, 1_000, 10_000], 'K')
  return { main: ageOf(main), spare: ageOf(spare), size } as const
}

/** Whether the page's storage may be emptied, how much there is, and on which system. */
export async function storageSigns(): Promise<string> {
  const [persisted, estimate] = await Promise.all([
    quietly(() => navigator.storage.persisted()),
    quietly(() => navigator.storage.estimate()),
  ])
  const kept = persisted === undefined ? '?' : persisted ? 'yes' : 'no'
  return [
    `persisted=${kept}`,
    `quota=${sizeBucket(estimate?.quota, 2 ** 30, [1, 10, 100], 'G')}`,
    `used=${sizeBucket(estimate?.usage, 2 ** 20, [1, 10, 100], 'M')}`,
    `os=${systemOf(navigator.userAgent)}`,
  ].join(' ')
}

function systemOf(agent: string): string {
  const ios = /OS (\d+)_\d+.*like Mac OS X/.exec(agent)?.[1]
  if (ios) return `ios${ios}`
  const android = /Android (\d+)/.exec(agent)?.[1]
  return android ? `android${android}` : '?'
}
