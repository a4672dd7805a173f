const FULL = 'QuotaExceededError'

/** What browsers throw when nothing more fits onto the device. */
export const storageFull = () => new DOMException('No space left', FULL)
export const isStorageFull = (error: unknown) => error instanceof DOMException && error.name === FULL
