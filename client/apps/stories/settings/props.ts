/** Which build runs here, and from where it was installed. */
export type VersionDetails = { version: string; build?: string; channel?: string }
