/*
 * Compares the Android permissions that the app would ask for with a fixed list. The names come
 * from the app's introspected Expo config, from the manifests that packages carry, and from a
 * short list kept by hand; those that the config marks for removal are then taken out. Paths are
 * relative, so the test has to run from the folder that holds `node_modules`.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

type Entry = { $: Record<string, string> };

function packagesIn(folder: string): string[] {
  return readdirSync(folder).flatMap((name) =>
    name.startsWith('@') ? packagesIn(`${folder}/${name}`) : `${folder}/${name}`,
  );
}

/** Asked for by libraries that the packages bring, whose manifests no package holds. */
const ASKED_BY_LIBRARIES = [
  'com.google.android.finsky.permission.BIND_GET_INSTALL_REFERRER_SERVICE',
];

/** What the packages' own manifests add to the app's. */
function askedByPackages(): string[] {
  return [...packagesIn('modules'), ...packagesIn('node_modules')]
    .map((path) => `${path}/android/src/main/AndroidManifest.xml`)
    .filter((path) => existsSync(path))
    .flatMap((path) => [
      ...readFileSync(path, 'utf8').matchAll(/<uses-permission[^>]*android:name="([^"]+)"/g),
    ])
    .map(([, name = '']) => name);
}

function askedByApp(): Entry[] {
  const command = ['node_modules/expo/bin/cli', 'config', '--type', 'introspect', '--json'];
  const env = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' };
  const config = JSON.parse(execFileSync(process.execPath, command, { env, encoding: 'utf8' }));
  return config._internal.modResults.android.manifest.manifest['uses-permission'];
}

it('asks the user’s phone for no more rights than the app uses', () => {
  const asked = askedByApp();
  const removed = asked.filter(({ $ }) => $['tools:node'] === 'remove');
  const names = new Set([
    ...asked.map(({ $ }) => $['android:name'] ?? ''),
    ...askedByPackages(),
    ...ASKED_BY_LIBRARIES,
  ]);
  // Comes after the names are gathered, so that a removal also strikes a name that a package's
  // manifest brought in.
  for (const { $ } of removed) names.delete($['android:name'] ?? '');

  expect([...names].toSorted()).toEqual([
    'android.permission.ACCESS_NETWORK_STATE',
    'android.permission.CAMERA',
    'android.permission.INTERNET',
    'android.permission.POST_NOTIFICATIONS',
    'android.permission.READ_CALENDAR',
    // Reminders outlast a restart of the phone.
    'android.permission.RECEIVE_BOOT_COMPLETED',
    // Android 8 and older know only fingerprints.
    'android.permission.USE_BIOMETRIC',
    'android.permission.USE_FINGERPRINT',
    'android.permission.VIBRATE',
    'android.permission.WRITE_EXTERNAL_STORAGE',
  ]);
  // The names alone lose their attributes, so the limit to SDK 28 is checked on the entry itself.
  expect(asked).toContainEqual({
    $: {
      'android:name': 'android.permission.WRITE_EXTERNAL_STORAGE',
      'android:maxSdkVersion': '28',
      'tools:replace': 'android:maxSdkVersion',
    },
  });
}, 30_000);
