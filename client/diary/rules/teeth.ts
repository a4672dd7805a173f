/** The 20 primary teeth, as dentists number them: the upper ones from the right to the left, then the lower ones. */
export const PRIMARY_TEETH = [55, 54, 53, 52, 51, 61, 62, 63, 64, 65, 85, 84, 83, 82, 81, 71, 72, 73, 74, 75]

export const isPrimaryTooth = (tooth: unknown): tooth is number =>
  PRIMARY_TEETH.some((known) => known === tooth)
