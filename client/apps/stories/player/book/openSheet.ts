import { useRef, useState } from 'preact/hooks'
import { useNestedBack } from '../../../../kit/back'
import type { PageScrubberProps } from './PageScrubber'
import type { Place } from './place'
import type { BookProps, LanguageChoice, ReaderChoice } from './props'

/** What lies over the book: its reading menu, the map of its pages, its languages, or the voices of one role. */
type BookSheet = 'menu' | 'pages' | 'langs' | { role: string }

/** What can be chosen in the sheets, and done from there. */
type SheetInputs = ReaderChoice &
  LanguageChoice &
  Pick<
    BookProps,
    | 's'
    | 'local'
    | 'speed'
    | 'onSpeed'
    | 'evening'
    | 'autoNext'
    | 'save'
    | 'onShare'
    | 'onNext'
    | 'onDelete'
    | 'shareControls'
  >

export type BookSheetsProps = {
  sheet: BookSheet
  inputs: SheetInputs
  place: Place
  scrubber: Omit<PageScrubberProps, 'disabled' | 'showDot'>
  /** The words can be highlighted. */
  canInk: boolean
  onKid: () => void
  onClose: () => void
  /** Closes the sheet first, for what leads to another screen. */
  closeFor: (action: () => void) => void
}

type OpenSheet = {
  current?: BookSheet
  open: (sheet: BookSheet) => void
  close: () => void
  /** Closes the sheet, and only then does what leads to another screen. */
  closeFor: (action: () => void) => void
}

/** `load` fetches the sheets and answers whether they are there. */
export function useOpenSheet(load: () => Promise<boolean>): OpenSheet {
  const [current, setCurrent] = useState<BookSheet>()
  const deferred = useRef<() => void>(undefined)
  const close = useNestedBack(current !== undefined, () => {
    setCurrent(undefined)
    const action = deferred.current
    deferred.current = undefined
    action?.()
  })
  return {
    current,
    async open(sheet) {
      if (await load()) setCurrent(sheet)
    },
    close,
    closeFor(action) {
      deferred.current = action
      close()
    },
  }
}
