let identity: string | undefined

/** Notes whose diary is open on this device. `owner` is `local`, or `cloud:` and the id of the space. */
export function setDiaryIdentity(space: { id?: unknown } | undefined, owner: string, committed = false) {
  if (!committed || typeof space?.id !== 'string') return
  identity = `${owner.startsWith('cloud:') ? 'account' : 'local'}:${space.id}`
}

/** Notes the diary that a profile of the service belongs to. */
export const openDiaryOf = ({ spaceId }: { spaceId?: unknown }) =>
  setDiaryIdentity({ id: spaceId }, `cloud:${spaceId}`, true)

/** The open diary, which everything that waits to be sent belongs to. */
export const diaryIdentity = () => identity

/** After a sign-out no diary is open. */
export function forgetDiaryIdentity() {
  identity = undefined
}
