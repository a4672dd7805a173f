import { translate } from '../text/catalogue'

/** The service answered, but not with what was asked for. */
export class ApiError extends Error {
  override name = 'ApiError'

  constructor(
    readonly status: number,
    message: string,
    /** The service gave no text of its own. */
    readonly generic = false,
    /** A catalogue key, `readOnly`, or a code of the service. */
    readonly code?: string,
    /** The whole body of the answer; nothing when it was no data, as of a page that something on the way sent. */
    readonly detail?: Record<string, unknown>,
  ) {
    super(message)
  }
}

/** The service has nothing under this address any more. */
export const isNotFound = (error: unknown) => error instanceof ApiError && error.status === 404

/** An answer that isn't what this path answers: it counts as a failed one. */
export const unreadableAnswer = () => new ApiError(200, translate('err.server'), true)

/** No usable answer came. */
export class NetError extends Error {
  override name = 'NetError'

  /** `sent`: the request may have reached the service; otherwise it certainly has not. */
  constructor(readonly sent = false) {
    super(translate('err.network'))
  }
}
