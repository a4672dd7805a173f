import { expect, it, vi } from 'vitest'
import { putShell } from '../../../tests/phone/nodeShell'
import { Refusal } from '../../../tests/phone/plugin'

const shell = putShell('android')

it('takes away all that a phone has announced, even when one part of it refuses or never answers', async () => {
  const { clearNotifications, scheduleNotifications } = await import('./notifications')
  const { LocalNotifications = {}, NuvikaWidget } = shell.parts
  const cleared: string[] = []
  Object.assign(LocalNotifications, { removeAllDeliveredNotifications: () => cleared.push('delivered') })
  Object.assign(NuvikaWidget ?? {}, { clear: () => cleared.push('widget') })
  await scheduleNotifications([{ id: 73001, title: 'Bedtime', body: 'Read' }])
  await clearNotifications()
  expect(LocalNotifications.getPending?.({})).toEqual({ notifications: [] })

  LocalNotifications.getPending = vi.fn(() => {
    throw new Refusal('BUSY')
  })
  await expect(clearNotifications()).rejects.toThrow('BUSY')

  LocalNotifications.getPending = () => new Promise(() => {})
  vi.useFakeTimers()
  const clearing = expect(clearNotifications()).rejects.toThrow('does not answer')
  await vi.runAllTimersAsync()
  await clearing
  expect(cleared).toEqual(['widget', 'delivered', 'widget', 'delivered', 'widget', 'delivered'])
})
