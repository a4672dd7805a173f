/*
 * Builds the table by which a call finds its plugin and method; each method takes the options of
 * the call and returns its answer, or throws a Refusal as the failure. Many answers are fixed or
 * depend on the platform alone, while the storages, the language, the files, the notices and the
 * widget remember what they were told. That memory lies in closures, so a second call of
 * deviceParts without shared parts starts afresh. The disk is one object for files and diary:
 * files change its free space, the diary only measures against it.
 */
import { identityToken } from '../../service/identities'
import { type Disk, files } from './files'
import { createNotices } from './notices'
import { type Emit, type Plugin, Refusal } from './plugin'
import { createWidget } from './widget'

/** Everything of the phone but its story player; each part keeps its state as long as the phone lives. */
export function deviceParts(
  platform: 'ios' | 'android',
  emit: Emit,
  disk: Disk = { free: Number.POSITIVE_INFINITY },
  notices = createNotices(platform),
  widget = createWidget(notices.board.dismiss),
): Record<string, Plugin> {
  const isAndroid = platform === 'android'
  return {
    App: {
      getInfo: () => ({ name: 'Fenwyn', id: 'app.fenwyn.stories', build: '6000', version: '6.0.0' }),
      getState: () => ({ isActive: true }),
      getLaunchUrl: () => ({}),
      minimizeApp() {},
      exitApp() {},
    },
    Device: {
      getInfo: () => ({
        platform,
        operatingSystem: platform,
        osVersion: isAndroid ? '15' : '18.2',
        manufacturer: isAndroid ? 'Google' : 'Apple',
        model: isAndroid ? 'Pixel 8' : 'iPhone15,4',
        webViewVersion: '130',
        isVirtual: false,
      }),
      getId: () => ({ identifier: 'test-device' }),
      getLanguageTag: () => ({ value: 'en-US' }),
    },
    SecureStorage: secureStorage(),
    DiaryStorage: diaryStorage(isAndroid ? ANDROID_ROW_MAX : Number.POSITIVE_INFINITY, disk),
    Review: {
      ask: () => ({ done: true }),
      source: () => ({ testFlight: false, store: isAndroid ? 'play' : undefined }),
      update: () => ({ code: 0 }),
      startUpdate: () => ({ done: false }),
      adToken: () => ({}),
    },
    ...(isAndroid
      ? { DeviceKey: { key: () => ({ key: 'ab'.repeat(32) }) }, AppLang: appLanguage() }
      : undefined),
    SignIn: {
      gms: () => ({ ok: isAndroid }),
      apple: () => ({ idToken: identityToken('apple', 'anna') }),
      google: () => ({ idToken: identityToken('google', 'anna') }),
    },
    AppTheme: { set() {} },
    WebViewGone: { take: () => ({ gone: false, didCrash: false, visible: false }) },
    NuvikaWidget: widget.plugin,
    Noise: { prefs() {}, play() {}, stop() {}, light() {}, listen() {} },
    StatusBar: { setStyle() {}, hide() {}, show() {}, setBackgroundColor() {}, setOverlaysWebView() {} },
    Haptics: {
      impact() {},
      notification() {},
      selectionStart() {},
      selectionChanged() {},
      selectionEnd() {},
    },
    Print: { print: () => ({ done: true }) },
    Share: { canShare: () => ({ value: true }), share: () => ({ activityType: '' }) },
    Clipboard: { write() {} },
    Filesystem: files(disk),
    LocalNotifications: notices.plugin,
    PushNotifications: {
      checkPermissions: () => ({ receive: 'granted' }),
      requestPermissions: () => ({ receive: 'granted' }),
      // The token comes as an event and not as the answer, so a listener has to be there before
      // register is called.
      register: () => emit('PushNotifications', 'registration', { value: 'push-token' }),
      unregister() {},
      createChannel() {},
    },
  }
}

function secureStorage(): Plugin {
  const items = new Map<string, string>()
  const keyOf = (options: Record<string, unknown>) => String(options.prefixedKey)
  return {
    setSynchronizeKeychain() {},
    // A missing key gives null, while a stored empty string comes back as it is.
    internalGetItem: (options) => ({ data: items.get(keyOf(options)) ?? null }),
    // void drops the Map that set returns, so the call answers with nothing.
    internalSetItem: (options) => void items.set(keyOf(options), String(options.data)),
    internalRemoveItem: (options) => ({ success: items.delete(keyOf(options)) }),
    internalGetPrefixedKeys: ({ prefix }) => ({
      keys: [...items.keys()].filter((key) => key.startsWith(String(prefix))),
    }),
    internalClearItemsWithPrefix: ({ prefix }) => {
      // An empty prefix fits every key and so clears everything.
      for (const key of [...items.keys()]) if (key.startsWith(String(prefix))) items.delete(key)
    },
  }
}

type Change = { store: string; key?: string; value?: string; delete?: boolean; clear?: boolean }

/** Android takes larger rows, but can't read them any more. */
const ANDROID_ROW_MAX = 2_097_152

function diaryStorage(longestRow: number, disk: Disk): Plugin {
  const stores = new Map<string, Map<string, string>>()
  // A store comes into being when it is first named, so reading an unknown one gives no rows
  // instead of a failure.
  const storeOf = (name: string) => {
    const store = stores.get(name) ?? new Map<string, string>()
    stores.set(name, store)
    return store
  }
  let identity: string | undefined
  return {
    begin() {},
    read({ store, key }) {
      const all = [...storeOf(String(store))].map(([name, value]) => ({ key: name, value }))
      // With a key there is one row or none; without one the whole store is read.
      const rows = key === undefined ? all : all.filter((row) => row.key === key)
      // One row that is too long fails the whole read, but a read by another key still works. A
      // value of exactly 2,097,152 characters passes on Android, one more is refused; on iOS the
      // limit is infinite.
      if (rows.some(({ value }) => value.length > longestRow)) {
        throw new Refusal('DATABASE_ROW_SIZE', 'Row too big to fit into CursorWindow')
      }
      return {
        rows,
        orphaned: false,
        corruptReset: false,
      }
    },
    write({ changes }) {
      if (!Array.isArray(changes)) throw new Refusal('STORAGE', 'changes are missing')
      // The whole batch is measured before anything changes, so a refusal leaves the stores as
      // they were. With 10 free, values of 6 and 5 characters make 11 and neither is written. A
      // change without a value counts as 0.
      const bytes = (changes as Change[]).reduce((sum, { value = '' }) => sum + value.length, 0)
      if (bytes > disk.free) throw new Refusal('DISK_FULL', 'database or disk is full')
      for (const change of changes as Change[]) {
        const store = storeOf(change.store)
        // Within one change, clear wins over the key, and delete wins over a value; a key with no
        // value is deleted too. Changes apply in their order, so a clear followed by a set leaves
        // just the new row.
        if (change.clear) store.clear()
        else if (change.key !== undefined && change.value !== undefined && !change.delete)
          store.set(change.key, change.value)
        else if (change.key !== undefined) store.delete(change.key)
      }
    },
    identity(options) {
      // A call without a value only reads; before the first value the identity is undefined.
      if ('value' in options) identity = String(options.value)
      return { value: identity, legacy: false }
    },
    stall() {},
  }
}

function appLanguage(): Plugin {
  // Stays undefined until set is called, which stands for no choice made in the app.
  let chosen: string | undefined
  return {
    get: () => ({ tag: chosen }),
    set: ({ tag }) => {
      chosen = String(tag)
    },
  }
}
