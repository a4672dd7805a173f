/** The five bars of the toy xylophone, in Hz. */
export const BAR_NOTES = [523, 587, 659, 784, 880] as const
