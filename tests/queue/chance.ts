/** The same choices for the same seed. */
export function chanceOf(seed: number) {
  let state = seed
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // Made unsigned and divided, it lies from 0 to just below 1: `is(1)` always holds, and
    // `below(4)` gives 0 to 3.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  return {
    is: (share: number) => next() < share,
    below: (limit: number) => Math.floor(next() * limit),
    pick: <Choice>(choices: readonly Choice[]): Choice => {
      const [first, ...others] = choices.slice(Math.floor(next() * choices.length))
      // An empty list ends here, and so does a choice that is itself undefined.
      if (first === undefined) throw new Error(`Nothing to choose from, but ${others.length}`)
      return first
    },
  }
}

export type Chance = ReturnType<typeof chanceOf>
