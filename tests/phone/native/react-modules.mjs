/*
 * Plays the native side of React Native. The app asks for a module by name and gets a proxy over
 * the answers kept here, or null. Calls go the other way through modules that the app registers as
 * callable; device events take that path too, so nothing can be emitted before the app has
 * registered its emitter. Errors that the app logs, exceptions it hands over and failures it
 * reports end in host.fault.
 */
import { version } from 'react-native/package.json';
import { host } from './engine.mjs';
import { insets } from './views.mjs';

// The native modules of React Native and of the community's packages. A module takes every call, and
// does nothing where it isn't told to.

const callable = {};
/** A module of the app's code that the phone calls. */
export const appModule = (name) => callable[name]();
export const emit = (event, payload) => appModule('RCTDeviceEventEmitter').emit(event, payload);

/**
 * Takes a version of three plain numbers apart: 0.80.1 would give 0, 80 and 1.
 */
const [major, minor, patch] = version.split('.').map(Number);
/**
 * Width and height repeat those in views.mjs, from which the safe area's frame comes, so they have
 * to change together.
 */
const size = { width: 360, height: 640, scale: 3, fontScale: 1, densityDpi: 480 };
/**
 * The same screen in physical pixels: 360 × 3 is 1080 and 640 × 3 is 1920. A new size or scale has
 * to be worked in here by hand.
 */
const pixels = { ...size, width: 1080, height: 1920 };

/**
 * What getConstants answers, by module; a module without an entry answers an empty object. Version
 * 33 is the API level of Android 13, so Version and Release belong together.
 */
const CONSTANTS = {
  AppState: { initialAppState: 'active' },
  BlobModule: { BLOB_URI_SCHEME: 'content', BLOB_URI_HOST: 'app.velno.blobs' },
  DeviceInfo: {
    Dimensions: {
      window: size,
      screen: size,
      windowPhysicalPixels: pixels,
      screenPhysicalPixels: pixels,
    },
    isEdgeToEdge: true,
  },
  I18nManager: { isRTL: false, doLeftAndRightSwapInRTL: true, localeIdentifier: 'en_US' },
  PlatformConstants: {
    Version: 33,
    Release: '13',
    uiMode: 'normal',
    reactNativeVersion: { major, minor, patch, prerelease: null },
  },
  RNCSafeAreaContext: { initialWindowMetrics: insets },
  SourceCode: { scriptURL: 'file:///android_asset/index.android.bundle' },
  StatusBarManager: { HEIGHT: 24, DEFAULT_BACKGROUND_COLOR: 0 },
};

/** Parts of the app whose reports tell of the network, which can't be had here. */
const NETWORK = ['api', 'calendarSync'];

let reports = 0;
/** How many reports have come from the app, failures or not. */
export const reportCount = () => reports;

/**
 * Counts each event, but makes a fault only of some. An error handled in the area 'api' raises the
 * count and no more; one without a handled area becomes a fault named after its source.
 */
function tellReports(text) {
  for (const { level, message, stack, context } of JSON.parse(text).events) {
    reports += 1;
    const { area } = context.handled ?? {};
    if (level === 'info' || NETWORK.includes(area)) continue;
    host.fault(`reported by ${area ?? context.source}`, stack ?? message);
  }
}

/** The collector of error reports takes all, every other address is out of reach. */
function sendRequest(method, url, id, headers, data) {
  // The answer comes later, when the caller has the returned id and can match the events to its
  // request.
  host.setTimeout(() => {
    if (!url.startsWith('https://reports.example/')) {
      return emit('didCompleteNetworkResponse', [id, 'No network', false]);
    }
    tellReports(data.string);
    emit('didReceiveNetworkResponse', [id, 200, {}, url]);
    // The reply is a blob of no bytes, in keeping with FileReaderModule, which reads any blob as
    // empty text.
    emit('didReceiveNetworkData', [id, { blobId: `reply-${id}`, offset: 0, size: 0 }]);
    emit('didCompleteNetworkResponse', [id, null, false]);
  }, 5);
  return id;
}

const MODULES = {
  AccessibilityInfo: new Proxy(
    {},
    {
      // Whatever method is asked for, it calls each function among its arguments with false, so a
      // query by callback finds its setting switched off.
      get:
        () =>
        (...values) =>
          values.forEach((tell) => tell instanceof Function && tell(false)),
    },
  ),
  Appearance: { getColorScheme: () => 'light' },
  AppState: { getCurrentAppState: (tell) => tell({ app_state: 'active' }) },
  ExceptionsManager: {
    reportException: ({ message, componentStack }) =>
      host.fault('exception', `${message}${componentStack ?? ''}`),
  },
  FileReaderModule: { readAsText: async () => '' },
  IntentAndroid: { getInitialURL: async () => null },
  NativeAnimatedModule: {
    // Leaves out the motion and reports the end after 20 ms, with the target as the value reached.
    // Code that waits for the end of an animation would otherwise wait forever.
    startAnimatingNode: (id, node, { toValue: value }, end) =>
      void host.setTimeout(() => end({ finished: true, value }), 20),
    getValue: (tag, tell) => tell(0),
  },
  NativeDOMCxx: {
    linkRootNode: () => ({}),
    getChildNodes: () => [],
    getParentNode: () => null,
    isConnected: () => true,
  },
  NativeIdleCallbacksCxx: {
    // The time remaining stays at 10, so work that goes on until its time is used up runs through
    // in one go.
    requestIdleCallback: (run) =>
      host.setTimeout(() => run({ didTimeout: false, timeRemaining: () => 10 }), 1),
    cancelIdleCallback: host.clearTimeout,
  },
  NativeMicrotasksCxx: { queueMicrotask: host.queueMicrotask },
  NativeReactNativeFeatureFlagsCxx: new Proxy({}, { get: () => () => false }),
  Networking: { sendRequest },
  PermissionsAndroid: {
    checkPermission: async () => false,
    requestPermission: async () => 'denied',
    requestMultiplePermissions: async () => ({}),
  },
  RNCAsyncStorage: {
    multiGet: (names, tell) =>
      tell(
        null,
        names.map((name) => [name, host.item('values', name)]),
      ),
    multiSet(pairs, tell) {
      for (const [name, value] of pairs) host.setItem('values', name, value);
      tell(null);
    },
    multiRemove(names, tell) {
      for (const name of names) host.setItem('values', name, undefined);
      tell(null);
    },
    clear(tell) {
      host.clearItems('values');
      tell(null);
    },
  },
  RNGestureHandlerModule: { install: () => true },
  RNGoogleSignin: { configure: async () => null, getCurrentUser: () => null },
  UIManager: { getConstantsForViewManager: () => null, getDefaultEventTypes: () => [] },
};

/** React Native asks for these, and does without them on an Android phone that is not debugged. */
// prettier-ignore
const ABSENT = [
  'AccessibilityManager', 'ActionSheetManager', 'LinkingManager', 'PushNotificationManager',
  'DevLoadingView', 'DevMenu', 'DevSettings', 'JSDevSupport', 'LogBox', 'ReactDevTools',
  'FrameRateLogger', 'NativePerformanceCxx', 'SegmentFetcher', 'Timing',
  'NativeIntersectionObserverCxx', 'NativeMutationObserverCxx',
  // Older names of RNCAsyncStorage, which would be taken first.
  'PlatformLocalStorage', 'RNC_AsyncSQLiteDBStorage', 'AsyncSQLiteDBStorage', 'AsyncLocalStorage',
];
/** Expo's modules and the app's own are found elsewhere. */
const ELSEWHERE = /^(Expo|Exponent|FileSystem|Velno)/;

const found = {};
function moduleNamed(name) {
  if (ABSENT.includes(name) || ELSEWHERE.test(name)) return null;
  // One proxy per name, made when first asked for and then kept, so that repeated lookups give the
  // same object. A name that MODULES lacks gets a proxy over an empty object.
  found[name] ??= new Proxy(MODULES[name] ?? {}, {
    has: () => true,
    get(module, key) {
      if (key === 'getConstants') return () => CONSTANTS[name] ?? {};
      // Asks the plain object below, not the proxy, whose own answer to "in" is true for any key.
      if (key in module) return module[key];
      // If then were a function, await would take the module for a promise and never come back.
      // Any other unknown name becomes a call that does nothing.
      return key === 'then' || typeof key === 'symbol' ? undefined : () => undefined;
    },
  });
  return found[name];
}

Object.assign(globalThis, {
  __turboModuleProxy: moduleNamed,
  nativeModuleProxy: {},
  nativeLoggingHook(text, level) {
    // Level 3 is console.error; warnings and lower levels are dropped.
    if (level === 3) host.fault('logged', text);
  },
  RN$Bridgeless: true,
  // Keeps the function that finds the module, and not the module: appModule calls it on each use.
  RN$registerCallableModule: (name, find) => void (callable[name] = find),
  RN$LegacyInterop_UIManager_getConstants: () => ({}),
  RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({}),
  RN$LegacyInterop_UIManager_getDefaultEventTypes: () => [],
});
