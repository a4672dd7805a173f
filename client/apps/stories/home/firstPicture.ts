import { useEffect, useState } from 'preact/hooks'

let isDrawn = false

/** Holds only until the page has been drawn for the first time: what lies below the window can come after. */
export function useFirstPicture(): boolean {
  const [isFirst, setFirst] = useState(!isDrawn)
  useEffect(() => {
    isDrawn = true
    setFirst(false)
  }, [])
  return isFirst
}
