import { isSameAccount } from '../session/token'

/** What this page is telling the service now, and for whose session. */
const writes = new Map<Promise<unknown>, string>()

export function noteWrite(write: Promise<unknown>, session: string): void {
  const forget = () => writes.delete(write)
  writes.set(write, session)
  write.then(forget, forget)
}

/** What may still reach these accounts, though another one may be open by now. */
export const onTheWayTo = (sessions: readonly string[]): Promise<unknown>[] =>
  [...writes]
    .filter(([, session]) => sessions.some((each) => isSameAccount(each, session)))
    .map(([write]) => write)
