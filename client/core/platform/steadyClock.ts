/** The time in ms on a clock that nobody sets: right for telling which of two things of this run came first. */
export const steadyNow = () => performance.timeOrigin + performance.now()
