/*
 * Boils any thrown value down to one recovery code, plus the HTTP status if it carries one from
 * 400 to 599. The most specific evidence wins: a valid recovery code, then the status, then the
 * native code, then the error's name, and at last `unknown`. For example, a `NetError` with status
 * 503 becomes `http`, and without a status `network`.
 */
import { recordOf } from '../platform/outside'
import { RECOVERY_CODES, type RecoveryCode } from '../session/recovery'

const NATIVE_CODES: Record<string, RecoveryCode | undefined> = {
  LOCKED: 'native_locked',
  KEYCHAIN: 'native_keychain',
  KEY_MISSING: 'native_key_missing',
  DIARY_MISSING: 'native_diary_missing',
  VERSION: 'native_version',
  DATABASE: 'native_database',
  CORRUPT: 'native_corrupt',
  CRYPTO: 'native_crypto',
  DATABASE_BUSY: 'native_database_busy',
  DATABASE_OPEN: 'native_database_open',
  DATABASE_IO: 'native_database_io',
  DATABASE_ROW_SIZE: 'native_database_row_size',
  SCHEMA: 'native_schema',
  DISK_FULL: 'native_disk_full',
  READ_ONLY: 'native_read_only',
  IO: 'native_io',
  STORAGE: 'native_storage',
}

const ERROR_NAMES: Record<string, RecoveryCode | undefined> = {
  AbortError: 'aborted',
  TimeoutError: 'timeout',
  NetError: 'network',
  SyntaxError: 'syntax',
  TypeError: 'type',
  SecurityError: 'security',
  InvalidStateError: 'invalid_state',
  QuotaExceededError: 'quota',
  UnknownError: 'idb_unknown',
  NotFoundError: 'idb_not_found',
  VersionError: 'idb_version',
  DataError: 'idb_data',
  ConstraintError: 'idb_constraint',
  NotReadableError: 'idb_not_readable',
  TransactionInactiveError: 'idb_inactive',
  ReadOnlyError: 'idb_read_only',
}

type Failure = { code: RecoveryCode; httpStatus?: number }

/** Any error as one of the codes that reports count, with the status of its answer. */
export function classifyFailure(error: unknown): Failure {
  const { status, recoveryCode, code, name, message } = recordOf(error)
  const httpStatus =
    Number.isInteger(status) && Number(status) >= 400 && Number(status) <= 599 ? Number(status) : undefined
  // Only a code on the list is taken over; any other value falls through to the next evidence. The
  // status is returned beside a known code too.
  const known = RECOVERY_CODES.find((candidate) => candidate === recoveryCode)
  return {
    code:
      known ??
      (httpStatus ? 'http' : (nativeCode(code, String(message)) ?? ownEntry(ERROR_NAMES, name) ?? 'unknown')),
    httpStatus,
  }
}

function nativeCode(code: unknown, message: string): RecoveryCode | undefined {
  // Keychain codes can carry a number, as in `KEYCHAIN_-12`, which the table, with its plain
  // `KEYCHAIN`, would miss.
  if (/^KEYCHAIN_-?\d{1,8}$/.test(String(code))) return 'native_keychain'
  // Must come before the table, which would answer `native_database`. A message ending in `(sqlite
  // 13)` gives `native_disk_full`, one ending in `(sqlite 5)` does not.
  if (code === 'DATABASE' && /\(sqlite (13|4618)\)$/.test(message)) return 'native_disk_full'
  return ownEntry(NATIVE_CODES, code)
}

/** Names come from anywhere: `constructor` is an entry of no table. */
const ownEntry = (table: Record<string, RecoveryCode | undefined>, key: unknown) =>
  typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined
