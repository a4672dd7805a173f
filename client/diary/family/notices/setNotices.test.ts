import { beforeEach, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/shell/nodeShell'
import { Refusal } from '../../../../tests/shell/plugin'
import { listOf, recordOf } from '../../../core/platform/outside'

const shell = putShell('ios')
vi.stubGlobal('localStorage', new TestStorage())
const { setNotices, forgetNotices } = await import('./setNotices')
const { endFamilyWork, familyWork } = await import('../familyWork')

const HOUR_MS = 3_600_000
const notice = (title: string, hours: number) => ({
  title,
  body: '',
  schedule: { at: new Date(Date.now() + hours * HOUR_MS), allowWhileIdle: true },
})
const phone = () => shell.parts.LocalNotifications ?? {}
const waiting = () =>
  listOf(recordOf(phone().getPending?.({})).notifications)
    .map(recordOf)
    .map(({ id, title }) => `${id} ${title}`)
    .sort()

beforeEach(() => {
  shell.renew()
  forgetNotices()
})

it('keeps what still has to ring when the phone refuses, and sets it right with the next run', async () => {
  const before = [notice('08:00', 1), notice('14:00', 7), notice('20:00', 13)]
  await setNotices('dose', before, familyWork())
  const { schedule } = phone()
  phone().schedule = () => {
    throw new Refusal('BUSY')
  }
  await expect(setNotices('dose', [notice('09:00', 2)], familyWork())).rejects.toThrow('BUSY')
  expect(waiting()).toEqual(['60000 08:00', '60001 14:00', '60002 20:00'])
  Object.assign(phone(), { schedule })
  await setNotices('dose', [notice('09:00', 2)], familyWork())
  expect(waiting()).toEqual(['60000 09:00'])
})

it('stops for a family that has signed out', async () => {
  const work = familyWork()
  endFamilyWork()
  await expect(setNotices('dose', [notice('08:00', 1)], work)).rejects.toThrow()
  expect(waiting()).toEqual([])
})
