/** What can have gone wrong with stored data, in the words of reports. */
export const RECOVERY_CODES = [
  'unknown',
  'deadline',
  'aborted',
  'timeout',
  'network',
  'http',
  'syntax',
  'type',
  'security',
  'invalid_state',
  'quota',
  'idb_unknown',
  'idb_not_found',
  'idb_version',
  'idb_data',
  'idb_constraint',
  'idb_not_readable',
  'idb_inactive',
  'idb_read_only',
  'native_locked',
  'native_keychain',
  'native_key_missing',
  'native_diary_missing',
  'native_version',
  'native_database',
  'native_database_busy',
  'native_database_open',
  'native_database_io',
  'native_database_row_size',
  'native_schema',
  'native_corrupt',
  'native_crypto',
  'native_disk_full',
  'native_read_only',
  'native_io',
  'native_storage',
  'diary_schema',
  'import_verify',
  'queue_schema',
  'outbox_invalid',
  'outbox_owner',
  'identity_missing',
  'identity_invalid',
  'identity_owner',
  'identity_verify',
  'merge_pending',
  'merge_missing',
  'merge_invalid',
  'local_diary_missing',
] as const

export type RecoveryCode = (typeof RECOVERY_CODES)[number]

/** Stored data can't be used as it is. */
export class RecoveryError extends Error {
  override name = 'RecoveryError'
  /** The status of the answer that decided it, when one did. */
  status?: number

  constructor(
    readonly recoveryCode: RecoveryCode,
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options)
  }
}

/** The steps of a start that brings stored data back. */
export const STARTUP_STAGES = [
  'legacy-owner',
  'prefs',
  'queue-shadow',
  'native',
  'native.schema',
  'native.read',
  'native.write',
  'native.verify',
  'native.mark',
  'native.owner',
  'session',
  'identity-commit',
  'queue',
  'signed-out-cleanup',
  'queue-owner',
  'merge',
  'migration',
  'moved',
  'backup',
  'local-identity',
  'owner',
  'complete',
] as const

export const FAULT_STAGES = [
  'start',
  'prefs',
  'native',
  'session',
  'merge',
  'migration',
  'moved',
  'backup',
  'owner',
  'queue',
  '',
] as const

export const WAIT_BUCKETS = ['<10 с', '<1 мин', '<1 ч', '1 ч+'] as const

export const ITEM_BUCKETS = ['0', '1-99', '100-999', '1000-9999', '10000+'] as const

/** A count as reports give it: roughly. */
export function countBucket(count: number): (typeof ITEM_BUCKETS)[number] {
  if (count <= 0) return '0'
  if (count < 100) return '1-99'
  if (count < 1_000) return '100-999'
  return count < 10_000 ? '1000-9999' : '10000+'
}
