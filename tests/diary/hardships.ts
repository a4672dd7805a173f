/** What can be hard about an evening, beyond a line that breaks and an app that is killed. */

import type { Chance } from '../queue/chance'

const HARDSHIPS = {
  tabs: 'a browser has the app open twice',
  clocks: 'the clocks of the phones are wrong',
  wipes: 'a device loses what the page keeps',
  'lost diary': 'a device loses its copy of the diary',
  'full disk': 'nothing more fits on a device',
  'ill store': "the phone's own store refuses now and then",
  'locked store': "the phone's own store can't be read at first, or answers late",
  refusals: 'the service refuses a write, or a photo',
  outages: 'the service is out of reach for a while',
  flight: 'a phone has no network, and knows it',
  'small pages': 'what is new comes in many pages',
  'large writes': 'what waits to be sent is as much as a phone can hold',
  'other diary': 'the mother has lost the way into the diary, and begun another one',
  guests: 'another family borrows a phone',
} as const

export type Hardship = keyof typeof HARDSHIPS

const isHardship = (name: string): name is Hardship => Object.hasOwn(HARDSHIPS, name)

/** `FENWYN_SPARED=tabs,flight` leaves some of them out of all evenings. */
const isSpared = (name: Hardship) => (process.env.FENWYN_SPARED ?? '').split(',').includes(name)

/** Each of them in some evenings, so that what goes wrong has few causes. */
export const hardshipsOf = (chance: Chance): Hardship[] =>
  Object.keys(HARDSHIPS)
    .filter(isHardship)
    .filter((name) => chance.is(name === 'large writes' ? 0.03 : 0.35) && !isSpared(name))
