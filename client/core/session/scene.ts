/** What a child's scene on the first screen shows. */
export type ScenePick = { use?: string; photo?: unknown; [field: string]: unknown }

/** The picks of all children with a new one for this child; the usual scene needs none. */
export function withScenePick(
  scene: Readonly<Record<string, unknown>> | undefined,
  babyId: string,
  pick: ScenePick | null | undefined,
): Record<string, unknown> {
  const { [babyId]: _, ...others } = scene ?? {}
  const isUsual = !pick || (pick.use === 'auto' && !pick.photo)
  return isUsual ? others : { ...others, [babyId]: pick }
}
