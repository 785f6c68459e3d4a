/*
 * Provides the native side that Expo's JavaScript packages look for: base classes and a table of
 * modules, put on globalThis.expo before the app's code runs. Files, ciphers and stored items go
 * through host to Node.js, while much of the rest gives fixed answers, such as a granted
 * permission or a missing network. The shared file, the scheduled notifications and the open
 * prompt live in variables here and end with the process; what host stores outlasts it.
 * answerPrompt and openLink let the outside act as the user.
 */
import { host, phoneTime } from './engine.mjs';

// The native modules of Expo's packages and the app's own.

class EventEmitter {
  #listeners = new Map();
  /**
   * Makes the set on first use, so removing or counting works for an event that nobody has
   * listened to.
   */
  #of(event) {
    if (!this.#listeners.has(event)) this.#listeners.set(event, new Set());
    return this.#listeners.get(event);
  }
  addListener(event, listener) {
    // A set keeps a listener once, however often it is added, and one removal is enough.
    this.#of(event).add(listener);
    return { remove: () => this.removeListener(event, listener) };
  }
  removeListener(event, listener) {
    this.#of(event).delete(listener);
  }
  removeAllListeners(event) {
    this.#of(event).clear();
  }
  listenerCount(event) {
    return this.#of(event).size;
  }
  emit(event, ...values) {
    for (const listener of this.#of(event)) listener(...values);
  }
}
class NativeModule extends EventEmitter {}
class SharedObject extends EventEmitter {
  release() {}
}
class SharedRef extends SharedObject {}

// --- Files

const DOCUMENTS = 'file:///documents/';
const CACHE = 'file:///cache/';

class FileSystemPath extends SharedObject {
  constructor(uri) {
    super();
    this.uri = uri;
  }
  validatePath() {}
  delete() {
    host.remove(this.uri);
  }
}

class FileSystemFile extends FileSystemPath {
  get exists() {
    // A folder at this path doesn't count as a file, and a missing path has the kind null.
    return host.kind(this.uri) === 'file';
  }
  get size() {
    return this.exists ? host.read(this.uri).length : 0;
  }
  get lastModified() {
    // The computer stamps files by its own clock. The shift brings the time in line with the
    // phone's Date, or new files would seem to come from another day.
    return phoneTime(host.modifiedAt(this.uri));
  }
  create() {
    host.write(this.uri, '');
  }
  write(content, { append = false } = {}) {
    host.write(this.uri, content, append);
  }
  bytesSync() {
    return host.read(this.uri);
  }
  textSync() {
    return host.decode(host.read(this.uri));
  }
  async bytes() {
    return this.bytesSync();
  }
  async text() {
    return this.textSync();
  }
  open(mode) {
    // Mode wt empties the file at opening. Each writeBytes then appends, so pieces written in turn
    // end up one after the other.
    if (mode === 'wt') host.write(this.uri, '');
    return {
      readBytes: (count) => this.bytesSync().slice(0, count),
      writeBytes: (bytes) => host.write(this.uri, bytes, true),
      close() {},
    };
  }
}

class FileSystemDirectory extends FileSystemPath {
  get exists() {
    return host.kind(this.uri) === 'folder';
  }
  create() {
    host.makeFolder(this.uri);
  }
  listAsRecords() {
    // The list comes from Node.js, outside this engine. Array.from makes it an array of the
    // engine's own, which `instanceof` knows.
    return Array.from(host.list(this.uri), (name) => {
      const uri = `${this.uri.replace(/\/$/, '')}/${name}`;
      const isDirectory = host.kind(uri) === 'folder';
      return { isDirectory, uri: isDirectory ? `${uri}/` : uri };
    });
  }
}

const folders = {
  documentDirectory: DOCUMENTS,
  cacheDirectory: CACHE,
  bundleDirectory: 'asset:///',
};

// --- Encryption

const bytesOf = (value) =>
  typeof value === 'string' ? Uint8Array.from(host.atob(value), (c) => c.charCodeAt(0)) : value;

class EncryptionKey extends SharedObject {
  /**
   * The key is just its raw bytes, which the cipher calls below read from `secret`.
   */
  static async import(bytes) {
    return Object.assign(new EncryptionKey(), { secret: bytes });
  }
}

class SealedData extends SharedObject {
  /**
   * The nonce may come as base64 text or as bytes and is kept as bytes. The sealed part must end
   * with the tag, as host.seal leaves it and host.unseal expects it.
   */
  static fromParts(nonce, sealed) {
    return Object.assign(new SealedData(), { nonce: bytesOf(nonce), sealed });
  }
  async ciphertext() {
    return this.sealed;
  }
}

/** The file that was shared last, which is also what the user picks. */
let shared = null;

function picked() {
  if (!shared) return { canceled: true, assets: null };
  const name = decodeURIComponent(shared.slice(shared.lastIndexOf('/') + 1));
  return { canceled: false, assets: [{ name, uri: shared, size: host.read(shared).length }] };
}

// --- Notifications

const waiting = new Map();

const Notifications = {
  ExpoBackgroundNotificationTasksModule: {},
  ExpoBadgeModule: { getBadgeCountAsync: async () => 0, setBadgeCountAsync: async () => true },
  ExpoNotificationCategoriesModule: {},
  ExpoNotificationChannelGroupManager: {},
  ExpoNotificationChannelManager: { setNotificationChannelAsync: async () => null },
  ExpoNotificationPermissionsModule: {
    getPermissionsAsync: async () => ({ status: 'granted', granted: true, canAskAgain: true }),
  },
  ExpoNotificationPresenter: { dismissAllNotificationsAsync: async () => {} },
  ExpoNotificationScheduler: {
    async scheduleNotificationAsync(identifier, content, trigger) {
      // Scheduling under an identifier that is already waiting replaces the earlier one. Nothing
      // goes off by itself: the trigger is only kept for the list of what is scheduled.
      waiting.set(identifier, { identifier, content, trigger });
      return identifier;
    },
    cancelScheduledNotificationAsync: async (identifier) => waiting.delete(identifier),
    cancelAllScheduledNotificationsAsync: async () => waiting.clear(),
    getAllScheduledNotificationsAsync: async () => [...waiting.values()],
  },
  // The tap that started the app, until the app takes it.
  ExpoNotificationsEmitter: {
    // The tap is kept by host and not in a variable, so it can be there before this process
    // starts.
    getLastNotificationResponse: () => host.item('notifications', 'tapped'),
    clearLastNotificationResponse: () => host.setItem('notifications', 'tapped', undefined),
  },
  ExpoNotificationsHandlerModule: {},
  ExpoPushTokenManager: {},
  NotificationsServerRegistrationModule: { getRegistrationInfoAsync: async () => null },
};

// --- Unlocking

let answerOpenPrompt;

/** Puts a finger on the phone that asks for its owner. False when it doesn't. */
export function answerPrompt(isOwner) {
  // The prompt is taken away as it is answered, so one finger answers one prompt. With none open,
  // nothing is resolved and the result is false.
  const answer = answerOpenPrompt;
  answerOpenPrompt = undefined;
  answer?.({ success: isOwner });
  return answer !== undefined;
}

const MODULES = {
  ...Notifications,
  ExpoApplication: { nativeApplicationVersion: '1.0.0', nativeBuildVersion: '1' },
  ExpoAsset: { downloadAsync: async (url) => url },
  ExpoBackgroundTask: { getStatusAsync: async () => 2, registerTaskAsync: async () => {} },
  ExpoCrypto: {
    getRandomValues(array) {
      // Fills the caller's own array and hands the same one back.
      array.set(host.randomBytes(array.length));
      return array;
    },
    getRandomBytes: host.randomBytes,
    randomUUID: host.randomUUID,
    // The result goes into the caller's output, which must have room for the 32 bytes of a SHA-256
    // hash.
    digest: async (algorithm, output, data) => output.set(host.sha256(data)),
  },
  ExpoCryptoAES: {
    EncryptionKey,
    SealedData,
    // Additional data may be left out: bytesOf passes undefined on, and host then adds none to the
    // cipher.
    encryptAsync: async (plain, { secret }, { nonce, additionalData }) =>
      SealedData.fromParts(
        nonce,
        host.seal(secret, bytesOf(nonce), plain, bytesOf(additionalData)),
      ),
    // The same additional data as at sealing must be given, or host.unseal throws and the promise
    // rejects. The nonce is already in bytes here.
    decryptAsync: async ({ nonce, sealed }, { secret }, { additionalData } = {}) =>
      host.unseal(secret, nonce, sealed, bytesOf(additionalData)),
  },
  ExpoDevice: { osVersion: '13', platformApiLevel: 33, modelName: 'Phone', isDevice: true },
  ExpoFetchModule: { NativeRequest: SharedObject, NativeResponse: SharedObject },
  ExpoFontLoader: { loadAsync: async () => {}, getLoadedFonts: () => ['ionicons'] },
  ExpoFontUtils: {},
  ExpoDocumentPicker: { getDocumentAsync: async () => picked() },
  ExpoHaptics: { performHapticsAsync: async () => {} },
  ExpoImage: { Image: SharedRef, prefetch: async () => true },
  ExpoImageManipulator: { Context: SharedObject, Image: SharedRef },
  ExpoLinking: { getLinkingURL: () => null },
  ExpoLocalAuthentication: {
    getEnrolledLevelAsync: async () => 3,
    supportedAuthenticationTypesAsync: async () => [1],
    // Stays pending until answerPrompt is called, as a real prompt waits for its user.
    authenticateAsync: () => new Promise((resolve) => (answerOpenPrompt = resolve)),
  },
  ExpoLocalization: {
    // The same zone as in tests/local-time.ts, so hours worked out there are the hours the app
    // shows.
    getCalendars: () => [{ calendar: 'gregory', timeZone: 'America/Chicago', firstWeekday: 1 }],
    getLocales: () => [{ languageTag: 'en-US', regionCode: 'US' }],
  },
  ExpoMailComposer: { isAvailableAsync: async () => false },
  ExpoNetwork: { getNetworkStateAsync: async () => ({ type: 'NONE', isConnected: false }) },
  ExpoPrint: {
    Orientation: {},
    async printToFileAsync({ html }) {
      const uri = `${CACHE}Print/${host.randomUUID()}.pdf`;
      // Writing fails in a folder that doesn't exist, so it is made first; making it again does no
      // harm.
      host.makeFolder(`${CACHE}Print`);
      // The file holds the HTML itself, so a printed page can be read back as text.
      host.write(uri, html);
      return { uri };
    },
  },
  ExpoRouter: {},
  ExpoSecureStore: {
    AFTER_FIRST_UNLOCK: 0,
    AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY: 1,
    // Deletes from the same store that getSecureItem and setSecureItem use below. The name then
    // reads as null.
    deleteValueWithKeyAsync: async (name) => host.setItem('secrets', name, undefined),
  },
  ExpoSharing: { shareAsync: async (uri) => void (shared = uri) },
  ExpoSplashScreen: {
    preventAutoHideAsync: async () => true,
    internalPreventAutoHideAsync: async () => true,
    internalMaybeHideAsync: async () => {},
    hide() {},
    setOptions() {},
  },
  ExpoTaskManager: {
    EVENT_NAME: 'TaskManager.executeTask',
    isAvailableAsync: async () => true,
    isTaskRegisteredAsync: async () => false,
    getRegisteredTasksAsync: async () => [],
    unregisterAllTasksAsync: async () => {},
  },
  ExpoWebBrowser: {},
  ExponentConstants: { manifest: globalThis.manifest, executionEnvironment: 'bare' },
  ExponentFileSystem: {
    ...folders,
    copyAsync: async ({ from, to }) => host.copy(from, to),
    moveAsync: async ({ from, to }) => host.move(from, to),
  },
  ExponentImagePicker: {
    getPendingResultAsync: async () => null,
    requestCameraPermissionsAsync: async () => ({ granted: false, status: 'denied' }),
  },
  FileSystem: {
    ...folders,
    FileSystemFile,
    FileSystemDirectory,
    FileSystemDownloadTask: SharedObject,
    FileSystemUploadTask: SharedObject,
    FileSystemWatcher: SharedObject,
    availableDiskSpace: 1e10,
    totalDiskSpace: 1e11,
    // A missing path gives false for both.
    info: (uri) => ({ exists: host.kind(uri) !== null, isDirectory: host.kind(uri) === 'folder' }),
  },
  VelnoCalendar: { getCalendars: async () => [], getInstances: async () => [] },
  VelnoExitInfo: { getExitReasons: async () => [] },
  VelnoRecentApps: { setPictureHidden: async () => {} },
  VelnoStorage: {
    // The digits come back as the bytes of their text, not as a string: the bytes 255 and 10
    // become the four characters ff0a, so four bytes.
    toHexadecimal: async (bytes) => host.encode(host.toHex(bytes)),
    fromHexadecimal: async (digits) => host.fromHex(host.decode(digits)),
    textFromUtf8: async (bytes) => host.decode(bytes),
    deflate: async (bytes, format) => host.deflate(bytes, format),
    inflate: async (bytes, format, limit) => host.inflate(bytes, format, limit),
    crc32: async (bytes) => host.crc32(bytes),
    // A part that reaches past the end comes back shorter, and one that starts there comes back
    // empty.
    readPart: async (uri, from, length) => host.read(uri).slice(from, from + length),
    syncFile: async () => {},
    getSecureItem: async (name) => host.item('secrets', name),
    setSecureItem: async (name, value) => host.setItem('secrets', name, value),
  },
  VelnoTextRecognition: { read: async () => [] },
};

/**
 * Each table is copied onto a NativeModule, so each module can also take listeners and emit
 * events, even those with no functions of their own.
 */
const modules = Object.fromEntries(
  Object.entries(MODULES).map(([name, module]) => [
    name,
    Object.assign(new NativeModule(), module, { __expo_module_name__: name }),
  ]),
);

globalThis.expo = {
  EventEmitter,
  NativeModule,
  SharedObject,
  SharedRef,
  modules,
  uuidv4: host.randomUUID,
  getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
  expoModulesCoreVersion: { version: '57', major: 57, minor: 0, patch: 0 },
  documentsDir: DOCUMENTS,
  cacheDir: CACHE,
};

/**
 * Reaches the app only through a listener it has already added. Without one the link is lost,
 * since getLinkingURL answers null.
 */
export const openLink = (url) => modules.ExpoLinking.emit('onURLReceived', { url });
