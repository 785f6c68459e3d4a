import type { ExpoConfig } from 'expo/config';
import { AndroidConfig, withAndroidManifest } from 'expo/config-plugins';
import FEATURES from './src/services/config/features.json';

// The gallery of UI components is built from the same code with another folder of routes.
const ROUTES = { app: 'src/routes', gallery: 'tests/gallery/routes' };

function routesRoot(): string {
  const chosen: string = process.env.VELNO_ROUTES ?? 'app';
  if (chosen === 'app' || chosen === 'gallery') return ROUTES[chosen];
  throw new Error(`VELNO_ROUTES must be "app" or "gallery", not "${chosen}".`);
}

const ADDRESS = /^https:\/\/[^\s/?#]+(\/[^\s/?#]+)*$/;
const EMAIL = /^\S+@\S+\.\S+$/;
const FEATURE = Object.keys(FEATURES).join('|');

type Setting = {
  readonly variable: string;
  /** What a value must be, in words and as a pattern. Without it, the app itself sees to it. */
  readonly must?: readonly [string, RegExp];
  /** Never shown, not even when it is wrong. */
  readonly secret?: true;
};

// What the app knows of the world around it. src/services/config reads these by the same names, and
// has the values of those that the build doesn't set.
const SETTINGS: Readonly<Record<string, Setting>> = {
  serverUrl: {
    variable: 'VELNO_SERVER_URL',
    must: [
      'an https address without a slash at its end, or http://localhost',
      new RegExp(`${ADDRESS.source}|^http://localhost(:[0-9]+)?$`),
    ],
  },
  websiteUrl: {
    variable: 'VELNO_WEBSITE_URL',
    must: ['an https address without a slash at its end', ADDRESS],
  },
  privacyUrl: {
    variable: 'VELNO_PRIVACY_URL',
    must: ['an https address without a slash at its end', ADDRESS],
  },
  contactEmail: { variable: 'VELNO_CONTACT_EMAIL', must: ['an e-mail address', EMAIL] },
  reportsUrl: {
    variable: 'VELNO_REPORTS_URL',
    must: ['https:// and a host, with nothing after it', /^https:\/\/[^\s/?#]+$/],
  },
  reportsKey: {
    variable: 'VELNO_REPORTS_KEY',
    must: [
      '12 hexadecimal digits, a colon and 32 hexadecimal digits',
      /^[0-9a-f]{12}:[0-9a-f]{32}$/,
    ],
    secret: true,
  },
  buildId: { variable: 'VELNO_BUILD_ID', must: ['8 hexadecimal digits', /^[0-9a-f]{8}$/] },
  googleWebClientId: { variable: 'VELNO_GOOGLE_WEB_CLIENT_ID' },
  googleIosClientId: { variable: 'VELNO_GOOGLE_IOS_CLIENT_ID' },
  microsoftClientId: { variable: 'VELNO_MICROSOFT_CLIENT_ID' },
  signInProvider: {
    variable: 'VELNO_SIGN_IN_PROVIDER',
    must: ['"workos", "dev" or "demo"', /^\s*(workos|dev|demo)\s*$/i],
  },
  reviewDemoEmail: {
    variable: 'VELNO_REVIEW_DEMO_EMAIL',
    must: ['an e-mail address', EMAIL],
  },
  reviewDemoPassword: { variable: 'VELNO_REVIEW_DEMO_PASSWORD', secret: true },
  features: {
    variable: 'VELNO_FEATURES',
    must: [
      `names with commas between them, of ${Object.keys(FEATURES).join(', ')}`,
      new RegExp(`^(${FEATURE})(,(${FEATURE}))*$`),
    ],
  },
  uiReview: { variable: 'VELNO_UI_REVIEW', must: ['"on"', /^on$/] },
};

function settingValue({ variable, must, secret }: Setting): string | undefined {
  const value: string | undefined = process.env[variable];
  if (!value || !must) return value;
  const [words, pattern] = must;
  if (pattern.test(value)) return value;
  throw new Error(`${variable} must be ${words}${secret ? '.' : `, not "${value}".`}`);
}

const settings = () =>
  Object.fromEntries(
    Object.entries(SETTINGS).map(([name, setting]) => [name, settingValue(setting)]),
  );

/** What packages bring along that would talk to others than the app does. */
const UNWANTED_PARTS = {
  service: [
    // The library that reads photos on the phone tells its maker of every reading: how long it
    // took, and on what phone. Without this, it finds no way to do so.
    'com.google.android.datatransport.runtime.backends.TransportBackendDiscovery',
    // All notifications are made on the phone: none is pushed to it.
    'expo.modules.notifications.service.ExpoFirebaseMessagingService',
    'com.google.firebase.messaging.FirebaseMessagingService',
  ],
  receiver: ['com.google.firebase.iid.FirebaseInstanceIdReceiver'],
  provider: ['com.google.firebase.provider.FirebaseInitProvider'],
};

const withoutUnwantedParts = (config: ExpoConfig) =>
  withAndroidManifest(config, (project) => {
    for (const application of project.modResults.manifest.application ?? []) {
      const parts: Record<string, unknown> = application;
      for (const [kind, names] of Object.entries(UNWANTED_PARTS)) {
        const given = Array.isArray(parts[kind]) ? parts[kind] : [];
        const removals = names.map((name) => ({
          $: { 'android:name': name, 'tools:node': 'remove' },
        }));
        parts[kind] = [...given, ...removals];
      }
    }
    return project;
  });

/**
 * The phone's storage is asked for only where the system's camera can't do without: on Android 9
 * and older. Expo's template and packages ask for it up to Android 12.
 */
const withLittleStorage = (config: ExpoConfig) =>
  withAndroidManifest(config, (project) => {
    const { manifest } = project.modResults;
    const name = 'android.permission.WRITE_EXTERNAL_STORAGE';
    const others = manifest['uses-permission']?.filter(({ $ }) => $['android:name'] !== name) ?? [];
    const upTo9 = { 'android:maxSdkVersion': '28', 'tools:replace': 'android:maxSdkVersion' };
    manifest['uses-permission'] = [...others, { $: { 'android:name': name, ...upTo9 } }];
    return project;
  });

/** Settings of the phone that the user may change while something is typed but not saved. */
const LIVE_SETTINGS = ['fontScale', 'fontWeightAdjustment', 'density', 'locale', 'layoutDirection'];

/**
 * Screens take over new settings as they are. Android doesn't know, and would open the app anew
 * from its first screen, without what was typed.
 */
const withLastingScreens = (config: ExpoConfig) =>
  withAndroidManifest(config, (project) => {
    const { $: screens } = AndroidConfig.Manifest.getMainActivityOrThrow(project.modResults);
    const usual = screens['android:configChanges'];
    screens['android:configChanges'] = [usual, ...LIVE_SETTINGS].join('|');
    return project;
  });

/**
 * All texts are English. On a phone set to Arabic or Hebrew, Android would mirror the screens around
 * them, and a swipe would uncover its action at the wrong side.
 */
const withEnglishLayout = (config: ExpoConfig) =>
  withAndroidManifest(config, (project) => {
    const { $: app } = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    // Packages may have a say too.
    Object.assign(app, {
      'android:supportsRtl': 'false',
      'tools:replace': 'android:supportsRtl',
    });
    return project;
  });

/** Some makers copy apps to the next phone although `allowBackup` is off. The rules say what may go. */
const withoutTransfers = (config: ExpoConfig) =>
  withAndroidManifest(config, (project) => {
    const { $: app } = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    // In modules/velno-storage.
    Object.assign(app, { 'android:dataExtractionRules': '@xml/velno_data_extraction_rules' });
    return project;
  });

const config = (): ExpoConfig => ({
  name: 'Velno',
  slug: 'velno',
  version: '1.0.0',
  scheme: 'velno',
  orientation: 'portrait',
  // On Android this takes the package expo-system-ui, which nothing imports.
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  android: {
    package: 'app.velno',
    allowBackup: false,
    // What Expo's template and packages ask for beyond what the app does.
    blockedPermissions: [
      'android.permission.ACCESS_WIFI_STATE',
      'android.permission.READ_EXTERNAL_STORAGE',
      // Only a build to develop with draws over other apps.
      'android.permission.SYSTEM_ALERT_WINDOW',
      'com.google.android.c2dm.permission.RECEIVE',
      // To learn what led somebody to install the app. A library of expo-application brings it.
      'com.google.android.finsky.permission.BIND_GET_INSTALL_REFERRER_SERVICE',
    ],
    adaptiveIcon: { foregroundImage: './assets/adaptive-icon.png', backgroundColor: '#0B6E64' },
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/favicon.png' },
  plugins: [
    ['expo-router', { root: routesRoot(), sitemap: false }],
    [
      'expo-splash-screen',
      {
        image: './assets/splash.png',
        imageWidth: 160,
        backgroundColor: '#F6F7F9',
        dark: { image: './assets/splash-dark.png', backgroundColor: '#0B1312' },
      },
    ],
    // Its own rules would let the planned alerts go along to the next phone.
    ['expo-secure-store', { configureAndroidBackup: false }],
    // The picker would ask for the microphone too, for videos.
    ['expo-image-picker', { microphonePermission: false }],
    ['expo-notifications', { icon: './assets/notification-icon.png', color: '#0B6E64' }],
    'expo-font',
  ],
  experiments: { typedRoutes: false },
  extra: settings(),
});

export default () =>
  [
    withoutUnwantedParts,
    withLittleStorage,
    withLastingScreens,
    withEnglishLayout,
    withoutTransfers,
  ].reduce((built, add) => add(built), config());
