import { options } from 'preact'

/** Does something that changes a screen, and has the change drawn before anything else happens. */
export function drawNow(change: () => void) {
  const usual = options.debounceRendering
  let draw = () => {}
  options.debounceRendering = (later) => {
    draw = later
  }
  try {
    change()
  } finally {
    options.debounceRendering = usual
  }
  draw()
}
