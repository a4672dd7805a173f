import { expect, test } from 'vitest'
import { settled } from '../../../../tests/settled'
import { dropPreparedLayer, prepareLayer } from './layer'

test('a page that was made ready leaves nothing behind, however soon the screen closes', async () => {
  prepareLayer(60, 90)
  dropPreparedLayer()
  await settled()
  expect(document.querySelectorAll('canvas')).toHaveLength(0)
})
