/** What a child of up to two years goes through, and what parents ask the doctor. All texts stand here as their keys. */

import { MILESTONE_MONTHS } from '../../tables/milestoneSkills'

/** Weeks, then months, each with the troubles that many children have then. */
const PERIODS = `
w1:
w2 w3 w4 w5 w6 w7 w8: cry-peak spurt
w9 w10 w11 w12 m3: cry-peak drool
m4 m5: regress-4m drool
m6 m7: teething strangers
m8 m9: apart sleep-8m teething
m10: apart sleep-8m
m11: apart
m12: one-nap apart picky
m15: one-nap picky tantrums apart
m18: tantrums picky apart potty
m21: tantrums picky potty
m24: tantrums potty
`

type Period = {
  key: string
  unit: 'w' | 'm'
  n: number
  theme: string
  what: string
  /** Ids of `TROUBLES`. */
  troubles: readonly string[]
}

export const DEV_PERIODS: readonly Period[] = PERIODS.trim()
  .split('\n')
  .flatMap((line) => {
    const [keys = '', troubles = ''] = line.split(':')
    return keys.split(' ').map((key) => ({
      key,
      unit: key.startsWith('w') ? ('w' as const) : ('m' as const),
      n: Number(key.slice(1)),
      theme: `dev.${key}.t`,
      what: `dev.${key}.w`,
      troubles: troubles.split(' ').filter(Boolean),
    }))
  })

type TroubleKind = 'cry' | 'food' | 'sleep' | 'teeth' | 'apart' | 'mood' | 'potty'

const trouble = (id: string, kind: TroubleKind) => ({
  id,
  kind,
  title: `trouble.${id}.t`,
  when: `trouble.${id}.when`,
  text: `trouble.${id}.text`,
  help: `trouble.${id}.help`,
})

export const TROUBLES = [
  trouble('cry-peak', 'cry'),
  trouble('spurt', 'food'),
  trouble('regress-4m', 'sleep'),
  trouble('drool', 'teeth'),
  trouble('teething', 'teeth'),
  trouble('strangers', 'apart'),
  trouble('apart', 'apart'),
  trouble('sleep-8m', 'sleep'),
  trouble('one-nap', 'sleep'),
  trouble('picky', 'food'),
  trouble('tantrums', 'mood'),
  trouble('potty', 'potty'),
] as const

/** By the month of the milestones that are looked at then. */
export const DOCTOR_QUESTIONS: ReadonlyMap<number, string> = new Map(
  MILESTONE_MONTHS.map((month) => [month, `dev.doctor.${month}`]),
)
