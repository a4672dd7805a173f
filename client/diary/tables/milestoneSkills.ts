/** What children learn, and at which age most of them can do it. */

const AREAS = ['social', 'speech', 'cognitive', 'motor'] as const

/** By months, the skills of each area in the order above. */
const SKILLS = `
2: calms smiles-back | sounds loud-sounds | follows-eyes | head-up
4: smiles-first chuckles | coos turns-to-voice | | head-steady holds-toy hands-to-mouth
6: knows-people laughs | raspberries takes-turns | reaches mouths | rolls rolls-back sits-propped
9: shy own-name | babbles arms-up | looks-for-dropped | sits-alone sits-up hand-to-hand
12: patacake | waves mama-dada understands-no | finds-hidden | pulls-up cruises pincer
15: claps shows-things | first-words points-to-ask | stacks-two | first-steps finger-feeds
18: points-interest helps-dress | three-words one-step | copies-chores | walks-alone scribbles tries-spoon
24: notices-upset | two-words points-in-book body-parts | many-toys | runs kicks-ball eats-spoon
`

type MilestoneSkill = { key: string; months: number; area: (typeof AREAS)[number]; name: string }

export const MILESTONE_SKILLS: readonly MilestoneSkill[] = SKILLS.trim()
  .split('\n')
  .flatMap((line) => {
    const [months, cells = ''] = line.split(':')
    return cells.split('|').flatMap((cell, index) =>
      cell
        .split(' ')
        .filter(Boolean)
        .map((key) => ({ key, months: Number(months), area: AREAS[index] ?? 'motor', name: `skill.${key}` })),
    )
  })

/** The ages at which something new is looked for. */
export const MILESTONE_MONTHS: readonly number[] = [...new Set(MILESTONE_SKILLS.map(({ months }) => months))]
