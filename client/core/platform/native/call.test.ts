import { expect, it } from 'vitest'
import { putShell } from '../../../../tests/phone/nodeShell'

it('tells a method that the installed shell lacks from one that fails', async () => {
  const shell = putShell('android')
  const { nativeCall, UNSUPPORTED } = await import('./call')
  const fail = (error: object) => () => {
    throw Object.assign(new Error('no'), error)
  }
  expect(await nativeCall('Review', 'fly')).toBe(UNSUPPORTED)
  expect(await nativeCall('Review', 'update')).toEqual({ code: 0 })
  shell.parts.Review = { update: fail({ code: 'UNIMPLEMENTED' }), ask: fail({ code: 'BUSY' }) }
  expect(await nativeCall('Review', 'update')).toBe(UNSUPPORTED)
  await expect(nativeCall('Review', 'ask')).rejects.toMatchObject({ code: 'BUSY' })
})
