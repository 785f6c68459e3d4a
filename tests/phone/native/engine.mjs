/**
 * What Node.js does for the phone: files, ciphers, timers. Its errors and bytes are not those of the
 * engine that the app runs in, where `instanceof` would not know them.
 */
export const host = Object.fromEntries(
  Object.entries(globalThis.host).map(([name, call]) => [
    name,
    (...values) => {
      try {
        const result = call(...values);
        return ArrayBuffer.isView(result) ? new Uint8Array(result) : result;
      } catch (error) {
        throw new Error(error.message);
      }
    },
  ]),
);

// What Node.js has and the phone's engine lacks.
const LACKING = [
  [Intl, 'DisplayNames DurationFormat ListFormat Locale PluralRules RelativeTimeFormat Segmenter'],
  [Intl, 'supportedValuesOf'],
  [Set.prototype, 'difference intersection isDisjointFrom isSubsetOf isSupersetOf'],
  [Set.prototype, 'symmetricDifference union'],
  [Object, 'groupBy'],
  [Map, 'groupBy'],
  [Array, 'fromAsync'],
  [Promise, 'try'],
  [globalThis, 'Atomics Iterator SharedArrayBuffer WebAssembly'],
];
for (const [owner, names] of LACKING) for (const name of names.split(' ')) delete owner[name];

const RealDate = Date;
const ahead = RealDate.parse(globalThis.startsAt) - RealDate.now();

/** The phone's clock at this moment of the computer's. */
export const phoneTime = (time) => time + ahead;

globalThis.Date = class extends RealDate {
  constructor(...values) {
    super(...(values.length > 0 ? values : [phoneTime(RealDate.now())]));
  }
  static now() {
    return phoneTime(RealDate.now());
  }
};

/** Timers that came due while the app was in the background, where Android stops them. */
const held = [];
let inBackground = false;

export function holdTimers() {
  inBackground = true;
}

export function releaseTimers() {
  inBackground = false;
  for (const run of held.splice(0)) run();
}

Object.assign(globalThis, {
  global: globalThis,
  TextEncoder: class {
    encode(text = '') {
      return host.encode(text);
    }
  },
  btoa: host.btoa,
  atob: host.atob,
  performance: { now: host.now },
  nativePerformanceNow: host.now,
  setTimeout: (run, ms, ...values) =>
    host.setTimeout(() => {
      if (inBackground) held.push(() => run(...values));
      else run(...values);
    }, ms),
  clearTimeout: host.clearTimeout,
  setInterval: (run, ms, ...values) =>
    host.setInterval(() => {
      if (!inBackground) run(...values);
    }, ms),
  clearInterval: host.clearInterval,
  requestAnimationFrame: (run) => host.setTimeout(() => run(host.now()), 16),
  cancelAnimationFrame: host.clearTimeout,
  HermesInternal: {
    // Node.js itself tells of rejections that nobody handles.
    enablePromiseRejectionTracker() {},
    getRuntimeProperties: () => ({}),
    hasPromise: () => true,
    isProxy: () => false,
    getFunctionLocation: () => ({}),
  },
  // The libraries for animations then do without a display thread.
  jest: {},
});
