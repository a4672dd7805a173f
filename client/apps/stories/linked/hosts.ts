import { CONSOLE_ORIGIN } from '../../../../shared/site/site'

/** A page of the machine that somebody works at, on any port. */
const LOCAL_MACHINE = /^http:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/

/** Whose messages the preview obeys: its own site's, the console's and those of the local machine. */
export const isTrustedHost = (origin: string, own = location.origin, console = CONSOLE_ORIGIN) =>
  origin === own || LOCAL_MACHINE.test(origin) || (/^https:\/\/./.test(console) && origin === console)
