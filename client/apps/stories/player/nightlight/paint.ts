/** Plain drawing with soft colours. */
import { clamp } from './motion'

export type Colour = readonly [red: number, green: number, blue: number]
/** Where a picture is drawn; its sizes are layout px. */
export type Paper = { page: CanvasRenderingContext2D; width: number; height: number }

export const rgba = ([red, green, blue]: Colour, alpha: number) =>
  `rgba(${red}, ${green}, ${blue}, ${clamp(alpha, 0, 1).toFixed(3)})`

export function fillCircle(
  page: CanvasRenderingContext2D,
  [x, y]: readonly [number, number],
  radius: number,
  colour: CanvasGradient,
) {
  page.beginPath()
  page.arc(x, y, radius, 0, 2 * Math.PI)
  page.fillStyle = colour
  page.fill()
}
