import type { Story } from '../../../../shared/stories/records'

let story: Story | undefined

/** Leaves a story that has just come to the screen that opens it next: on a slow line it opens at once. */
export const leaveAtHand = (fresh: Story) => {
  story = fresh
}

/** The story, if it was left here; only once, since it grows old. */
export function takeFromHand(id: string): Story | undefined {
  const left = story
  story = undefined
  return left?.id === id ? left : undefined
}
