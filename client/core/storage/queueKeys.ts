/** Under which names the queue is kept. Older versions read and write them, too. */
export const QUEUE = 'nuvika:queue'
export const REVISION = 'nuvika:queue.rev'
export const QUEUED_AT = 'nuvika:queue.at'
export const SHELF = 'nuvika:queue.shelf'
/** What a browser's page has changed, until the database has it. */
export const UNCONFIRMED = 'nuvika:queue.open'
export const LATE_EDITS = 'nuvika:queue.late'
export const MERGED = 'nuvika:queue.merged'
export const PHOTOS = 'nuvika:photos.out'
/** In page storage, as long as every write that has left this device is kept as sent. */
export const MARKED = 'nuvika.queue.marked'
