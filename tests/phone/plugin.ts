/** What a plugin method gets and gives; a thrown `Refusal` reaches the page as the plugin's error. */
export type Method = (options: Record<string, unknown>) => unknown
export type Plugin = Record<string, Method>
export type Emit = (plugin: string, event: string, data: unknown) => void

export class Refusal extends Error {
  constructor(
    readonly code: string,
    message = code,
    readonly data?: unknown,
  ) {
    super(message)
  }
}
