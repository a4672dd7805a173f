/*
 * Schedules a reminder through the test shell, signs the family out, and checks that notices,
 * widget reminders and page storage are empty and that work begun before the sign-out can put
 * nothing back.
 */
import { expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../tests/phone/nodeShell'

const shell = putShell('ios')
vi.stubGlobal('localStorage', new TestStorage())
/**
 * Imported only now, because static imports would load these modules before the shell and the
 * storage are in place.
 */
const { clearNotifications } = await import('../../core/session/ending')
const { connectFamilyEngine } = await import('../../core/session/familyEngine')
const { familyWork } = await import('./familyWork')
const { forgetFamily } = await import('./forget')
const { setNotices } = await import('./notices/setNotices')

it('leaves nothing for the next family, and lets none of it come back', async () => {
  connectFamilyEngine({ forgetFamily })
  localStorage.setItem('nuvika.woke.at', '2026-03-10T10:00:00Z')
  const soon = { title: 'Wipes', body: '', schedule: { at: new Date(Date.now() + 3_600_000) } }
  const work = familyWork()
  await setNotices('todo', [soon], work)
  expect(shell.widget.reminders.get('quiet')).toHaveLength(1)

  await clearNotifications()
  // Signing out raises the count that `work` remembers, so its `check` throws.
  await expect(setNotices('todo', [soon], work)).rejects.toThrow()
  expect([shell.notices.waiting(), shell.widget.reminders.size, Object.keys(localStorage)]).toEqual([
    [],
    0,
    [],
  ])

  // The next family may want the very same.
  await setNotices('todo', [soon], familyWork())
  expect(shell.notices.waiting()).toHaveLength(1)
})
