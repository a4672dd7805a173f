import { registerPlugin } from '@capacitor/core'

export type NativeRow = { key: string; value: string }

/** Puts a row; without a value it deletes the row. `clear` empties the whole store first. */
export type NativeChange = { store: string; key?: string; value?: string; clear?: true }

/** Rows in named stores that survive a wiped web view, and the keeper of the signed-in identity. */
type DiaryStoragePlugin = {
  begin: () => Promise<void>
  read: (query: { store: string; key?: string }) => Promise<{
    rows: NativeRow[]
    /** Rows were found without the key that protects them. */
    orphaned?: boolean
    /** The store was damaged and has begun anew. */
    corruptReset?: boolean
  }>
  write: (batch: { changes: NativeChange[] }) => Promise<void>
  /** Without a value reads, with one writes. */
  identity: (value: { value?: string }) => Promise<{ value?: string; legacy?: boolean } | undefined>
  /** Android only: a local store did not answer in time. */
  stall: (report: { what: string }) => Promise<void>
}

export const diaryStoragePlugin = registerPlugin<DiaryStoragePlugin>('DiaryStorage')
