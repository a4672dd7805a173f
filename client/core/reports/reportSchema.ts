/** What a diagnostic report may hold. Reports wait in page storage, where anything can happen to them. */

import * as z from 'zod/mini'
import { DAY_MS, HOUR_MS, WEEK_MS } from '../platform/spans'
import { FAULT_STAGES, ITEM_BUCKETS, RECOVERY_CODES, STARTUP_STAGES, WAIT_BUCKETS } from '../session/recovery'
import { nativeSigns } from '../storage/nativeStore'

/**
 * About 31 years in milliseconds. Durations stay below it, while a present-day time in epoch
 * milliseconds is larger, so a timestamp passed where a duration belongs fails the schema.
 */
const LONG_MS = 1_000_000_000_000
/**
 * Fourteen hours, the farthest any time zone lies from UTC. The limit is used on both sides of
 * zero.
 */
const FARTHEST_ZONE_MINUTES = 840

/**
 * These labels are also the values the schema accepts. A waiting report that holds a label since
 * renamed no longer passes.
 */
const AGE_BUCKETS = ['<1 ч', '<1 д', '<7 д', '<30 д', '30 д+'] as const
/**
 * One entry shorter than the labels, and in the same order: three days is first below the third
 * limit, which gives `<7 д`. An age equal to a limit falls into the next bucket. Past the last
 * limit `findIndex` gives -1, no label is found, and the fallback `30 д+` applies.
 */
const AGE_LIMITS_MS = [HOUR_MS, DAY_MS, WEEK_MS, 30 * DAY_MS]

/** How old something is, as reports give it: roughly. */
export const ageBucket = (ageMs: number) =>
  AGE_BUCKETS[AGE_LIMITS_MS.findIndex((limit) => ageMs < limit)] ?? '30 д+'

/**
 * Too long a text fails the whole report and is not cut, so whoever builds a report has to shorten
 * it first.
 */
const text = (length: number) => z.string().check(z.maxLength(length))
/**
 * Takes a time ending in `Z` or in an offset such as `+03:00`. A local time with neither is
 * refused.
 */
const time = z.iso.datetime({ offset: true })
/**
 * Both ends are included. Fractions and NaN fail as well, so measured times must be rounded before
 * they get here.
 */
const whole = (limit = 1_000_000) => z.int().check(z.minimum(0), z.maximum(limit))
const list = <Item extends z.core.$ZodType>(item: Item, length: number) =>
  z.array(item).check(z.maxLength(length))
/**
 * Null passes, but the key itself has to be there.
 */
const ago = z.nullable(whole(LONG_MS))
const offset = z.number().check(z.minimum(-FARTHEST_ZONE_MINUTES), z.maximum(FARTHEST_ZONE_MINUTES))
const age = z.enum(AGE_BUCKETS)
/**
 * `none` and `?` are what `backupSigns` answers for a file it can't stat and for one without a
 * usable time.
 */
const fileAge = z.enum([...AGE_BUCKETS, 'none', '?'])
const recoveryCode = z.enum(RECOVERY_CODES)
const items = z.enum(ITEM_BUCKETS)
/**
 * `z.custom` only tests the value and hands it on unchanged, so `nativeSigns` alone decides what
 * gets through.
 */
const signs = z.custom<object>((value) => nativeSigns(value) !== undefined)

/**
 * The probes are typed by this shape through `StorageSnapshot`, so a change here has to be matched
 * there. Store names and error names must look like plain words, and stores the app doesn't know
 * are only counted, in `other`.
 */
const storage = z.object({
  probeMs: whole(WEEK_MS),
  idb: z.object({
    state: z.enum(['ok', 'none', 'failed', 'timeout', 'unsupported']),
    version: z.optional(whole()),
    error: z.optional(z.string().check(z.regex(/^[A-Za-z]\w{0,59}$/))),
    stores: z.optional(
      list(z.object({ name: z.string().check(z.regex(/^[A-Za-z]{1,40}$/)), items: z.nullable(items) }), 40),
    ),
    other: z.optional(whole(1_000)),
  }),
  file: z.object({ main: fileAge, spare: fileAge, size: text(12) }),
  native: z.object({
    state: z.enum(['marker', 'empty', 'failed', 'timeout', 'unsupported']),
    code: z.optional(recoveryCode),
  }),
  storage: text(160),
})

/**
 * Plain fields, not a schema, so that each kind of report can spread them beside its own `kind`. A
 * report with another `version` fails.
 */
const common = {
  version: z.literal(1),
  id: z.uuid(),
  capturedAt: time,
  client: text(100),
  system: text(160),
  screen: text(60),
  hidden: z.boolean(),
}

/**
 * `pending` is not tied to the length of `items`: with 50 waiting, the list may still hold no more
 * than 20.
 */
export const widgetQueueSchema = z.object({
  session: z.boolean(),
  pending: z.int(),
  lastDiaperId: z.nullable(text(80)),
  items: list(
    z.object({
      method: text(10),
      path: text(80),
      tries: z.int(),
      held: z.boolean(),
      failingMs: whole(LONG_MS),
      waitMs: whole(LONG_MS),
    }),
    20,
  ),
})

/** How the copy of the diary keeps up with the service. */
export const syncSchema = z.object({
  on: z.boolean(),
  token: z.boolean(),
  stalled: z.boolean(),
  migrating: z.boolean(),
  running: z.boolean(),
  holding: z.boolean(),
  supported: z.nullable(z.boolean()),
  ready: z.nullable(z.boolean()),
  startedAgoMs: ago,
  okAgoMs: ago,
  failAgoMs: ago,
  freshAgoMs: ago,
  fail: z.nullable(text(120)),
  rev: z.nullable(z.int().check(z.minimum(0))),
})

/**
 * `widgetQueue` and `sync` may be missing or null, whereas `storage` may be null but not missing.
 * A report without that key is refused.
 */
const snapshot = z.object({
  part: z.literal('snapshot'),
  clock: z.object({
    timeZone: text(80),
    native: z.nullable(offset),
    webview: offset,
    shown: offset,
    deviceNow: time,
  }),
  samples: list(
    z.object({
      list: z.enum(['feedings', 'sleeps', 'diapers']),
      id: text(80),
      at: time,
      shown: text(40),
    }),
    15,
  ),
  queue: z.object({
    pending: whole(),
    held: whole(),
    retrying: whole(),
    oldestAgeMs: ago,
    codes: list(text(60), 10),
  }),
  widgetQueue: z.optional(z.nullable(widgetQueueSchema)),
  storage: z.nullable(storage),
  sync: z.optional(z.nullable(syncSchema)),
})

/**
 * `part` tells this context from a snapshot.
 */
const fault = z.object({
  part: z.literal('fault'),
  source: z.string().check(z.regex(/^[a-z]{1,20}$/)),
  message: text(500),
  place: text(600),
})

const live = z.object({
  ...common,
  kind: z.literal('live'),
  mode: z.enum(['local', 'cloud', 'unknown']),
  context: z.discriminatedUnion('part', [snapshot, fault]),
})

/**
 * `failure` may be null, but `context.fault` has to be present whatever the outcome. `snapshot`
 * takes the fields of `storage` and adds two, so a change to the probe's shape reaches this kind
 * of report too.
 */
const startupRecovery = z.object({
  ...common,
  kind: z.literal('startup-recovery'),
  mode: z.enum(['local', 'cloud', 'unknown']),
  install: z.optional(z.uuid()),
  faultId: z.optional(z.string().check(z.regex(/^[0-9a-f]{8}$/))),
  context: z.object({
    runId: z.uuid(),
    outcome: z.enum(['pending', 'ready', 'failed', 'recovered']),
    stage: z.enum(STARTUP_STAGES),
    elapsedMs: whole(WEEK_MS),
    hiddenAtStart: z.boolean(),
    wasHidden: z.boolean(),
    failure: z.nullable(
      z.object({
        code: recoveryCode,
        httpStatus: z.nullable(z.int().check(z.minimum(400), z.maximum(599))),
        native: z.optional(signs),
      }),
    ),
    error: z.optional(z.object({ name: text(80), message: text(300), place: text(600) })),
    snapshot: z.optional(
      z.extend(storage, {
        lastStart: z.nullable(z.object({ ago: age, sameBuild: z.boolean() })),
        installAge: z.enum([...AGE_BUCKETS, 'old', '?']),
      }),
    ),
    recovered: z.optional(z.object({ attempts: items, updated: z.boolean() })),
    fault: z.object({
      kind: z.enum(['failed', 'timeout']),
      stage: z.enum(FAULT_STAGES),
      waited: z.enum(WAIT_BUCKETS),
      hidden: z.boolean(),
    }),
    stages: list(
      z.object({
        stage: z.enum(STARTUP_STAGES),
        elapsedMs: whole(WEEK_MS),
        outcome: z.enum(['ready', 'pending', 'failed']),
        items: z.optional(items),
      }),
      32,
    ),
    native: z.optional(
      z.object({
        task: z.enum(['none', 'read', 'write', 'identity']),
        phase: z.enum(['idle', 'start', 'keystore', 'open', 'unwrap', 'rows', 'legacy', 'reseal', 'write']),
        phaseMs: whole(WEEK_MS),
        earlier: z.boolean(),
        open: z.boolean(),
        key: z.boolean(),
        queued: whole(100_000),
      }),
    ),
  }),
})

/**
 * Nothing here compares the two times. A draft that ends before it starts still passes, as it must
 * for `err.sleepOrder` to be reported.
 */
const span = { startedAt: time, endedAt: z.nullable(time) }
const sleep = z.object({ id: text(80), ...span })

const sleepValidation = z.object({
  ...common,
  kind: z.literal('sleep-validation'),
  mode: z.enum(['local', 'cloud']),
  clock: z.object({ timeZone: text(80), offsetMinutes: offset, webviewOffsetMinutes: offset }),
  context: z.object({
    action: z.enum(['edit', 'add']),
    reason: z.enum(['sleep.overlap', 'err.future', 'err.sleepOrder']),
    babyId: z.nullable(text(80)),
    original: z.nullable(sleep),
    draft: z.object(span),
    input: z.nullable(
      z.object({
        edge: z.enum(['start', 'end']),
        hour: whole(23),
        minute: whole(59),
        daysAgo: whole(100_000),
        chosenAt: time,
        resolvedAt: time,
      }),
    ),
    neighbors: z.object({
      status: z.enum(['idle', 'loading', 'ready', 'failed']),
      from: z.nullable(time),
      before: z.nullable(time),
      rows: list(sleep, 100),
    }),
  }),
})

/**
 * `kind` picks the one schema a report is checked against. A new kind needs its own literal and a
 * place in this list, or its reports are refused.
 */
export const reportSchema = z.discriminatedUnion('kind', [live, startupRecovery, sleepValidation])

export type DiagnosticReport = z.infer<typeof reportSchema>
export type LiveContext = z.infer<typeof live>['context']
export type StorageSnapshot = z.infer<typeof storage>
