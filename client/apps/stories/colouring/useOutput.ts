/*
 * Runs printing and sharing through one gate, `putOut`, which does nothing without a painting or
 * while another job is busy. What a job throws becomes the text in `trouble`, which the next job
 * clears.
 */
import { useState } from 'preact/hooks'
import { useShowing } from '../../../core/platform/showing'
import { logStoryEvent } from '../content/reports'
import { coloringErrorText } from './errorText'
import { printPage, sharePicture } from './output'
import type { Painting } from './painting'

/** Prints and shares the page on the desk, one at a time, and says what went wrong. */
export function useOutput(painting: Painting | undefined) {
  const [isBusy, setBusy] = useState(false)
  const [trouble, setTrouble] = useState<string>()
  const showing = useShowing()

  async function putOut(work: (painting: Painting) => Promise<void>) {
    if (!painting || isBusy) return
    setBusy(true)
    setTrouble(undefined)
    try {
      await work(painting)
    } catch (error) {
      setTrouble(coloringErrorText(error))
    }
    // Reached after a failure too, since the error was caught above; otherwise the buttons' work
    // would stay barred.
    setBusy(false)
  }

  return {
    isBusy,
    trouble,
    setTrouble,
    print: (isColoured: boolean) =>
      putOut(async ({ sheet, title, layer }) => {
        logStoryEvent('coloring_print', { ref: isColoured ? 'colored' : 'blank' })
        await printPage(sheet, title, showing, isColoured ? layer : undefined)
      }),
    share: () =>
      putOut(async ({ sheet, title, layer }) => {
        // Logged only when sharing answers true, whereas a print is logged before it starts.
        if (await sharePicture(sheet, title, showing, layer)) logStoryEvent('coloring_share')
      }),
  }
}
