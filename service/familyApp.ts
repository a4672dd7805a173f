import { notFound } from './answers.ts'
import type { Baby } from './families.ts'
import type { Who } from './qrSessions.ts'
import type { Desk } from './service.ts'

const CHILDREN = [
  { name: 'Mira', birthDate: '2022-05-14', sex: 'f' },
  { name: 'Leo', birthDate: '2024-09-02', sex: 'm' },
]

/** What a family does in the other app, where it keeps its diary. Accounts go by their id. */
export function familyAppOf({ families, spaces, codes, qrSessions, backups }: Desk) {
  function accountOf(id: string) {
    const account = families.all().find((family) => family.id === id)
    if (!account) throw notFound()
    return account
  }

  return {
    /** Opens an account with children; more people than one write in a `shared` one. */
    openAccount({
      children = CHILDREN,
      shared = false,
    }: {
      children?: Omit<Baby, 'id'>[]
      shared?: boolean
    } = {}) {
      const token = families.newToken()
      const account = families.byToken(token)
      if (!account) throw notFound()
      account.babies = children.map((child) => ({ id: crypto.randomUUID(), ...child }))
      account.shared = shared
      return { id: account.id, token }
    },
    /** Opens an account for somebody else who writes in the same diary. */
    invite(host: string) {
      const { spaceId, babies, settings } = accountOf(host)
      const member = this.openAccount({ shared: true })
      accountOf(host).shared = true
      Object.assign(accountOf(member.id), { spaceId, babies, settings, role: 'member' })
      return member
    },
    /** Another session of an account. */
    newToken: (account: string) => families.newToken(accountOf(account).id),
    childrenOf: (account: string) => accountOf(account).babies,
    /** The diary of an account, as it stands at the service. */
    diary: (account: string) => spaces.of(accountOf(account)),
    /** Copies the diary of a phone without an account; `slot` opens the copy. */
    keepBackup: (slot: object, data: string, updatedAt: string) =>
      backups.set(JSON.stringify(slot), { data, updatedAt }),
    /** Six letters and digits that open the account on another phone. */
    transferCode: (account: string) => codes.transferCode(accountOf(account)),
    /** Scans the code that a phone shows, the latest when no `id` is given, and lets it in; `who` it has to confirm. */
    approve(account: string, { who, id = qrSessions.waiting()[0]?.id }: { who?: Who; id?: string } = {}) {
      if (!id) throw notFound()
      qrSessions.approve(id, accountOf(account), who)
    },
  }
}
