/** The card that a book was opened from: its picture will grow into the cover. */

export type PressedCard = { card: HTMLElement; image: HTMLImageElement; box: DOMRect }

let pressed: PressedCard | undefined

/** For the button of a story. */
export const opensBook = (onPress: () => void) => (event: { currentTarget: HTMLElement }) => {
  const card = event.currentTarget
  const image = card.querySelector('img')
  pressed = image ? { card, image, box: image.getBoundingClientRect() } : undefined
  onPress()
}

/** Hands the card out once. */
export function takePressedCard() {
  const card = pressed
  pressed = undefined
  return card
}
