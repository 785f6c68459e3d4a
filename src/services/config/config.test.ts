/*
 * Checks how client ids and build settings become the app's config. Raw values pass through
 * `readSettings` into `createConfig`, and anything missing or unreadable has to end in a usable
 * default.
 */
import { expect, test } from 'vitest';
import * as build from '.';
import { googleOAuthClientId, microsoftOAuthClientId } from './client-ids';
import { createConfig } from './config';
import FEATURES from './features.json';
import { readSettings } from './read-settings';

const WEB_ID = '123-abc9.apps.googleusercontent.com';
const GUID = '3F2B8C1A-9d4e-4f6a-8b7c-1d2e3f4a5b6c';

// Space around an id is trimmed, but capitals, an underscore, missing digits or further text after
// the domain give an empty id.
test.each([
  [` ${WEB_ID}\n`, WEB_ID],
  ['123-Abc.apps.googleusercontent.com', ''],
  ['123-a_c.apps.googleusercontent.com', ''],
  ['-abc.apps.googleusercontent.com', ''],
  [`${WEB_ID}.example`, ''],
  [undefined, ''],
])('reads the Google client id %j as %j', (value, id) => {
  expect(googleOAuthClientId(value)).toBe(id);
});

// Letters of either case pass, and the id is returned as it was written, not in lower case.
test.each([
  [` ${GUID} `, GUID],
  [`{${GUID}}`, ''],
  [GUID.slice(0, -1), ''],
  [undefined, ''],
])('reads the Microsoft client id %j as %j', (value, id) => {
  expect(microsoftOAuthClientId(value)).toBe(id);
});

function configOf(values: unknown) {
  const build = { release: true, platform: 'android', version: '1.0.0', values };
  return createConfig(readSettings(values), build);
}

test('is complete without any setting, and with settings that can’t be read', () => {
  const config = configOf(undefined);
  expect(config).toMatchObject({
    apiUrl: 'https://api.velno.example',
    legal: { privacyUrl: 'https://velno.example/privacy', termsUrl: null },
    google: { webClientId: '', calendarAvailable: false },
    syncWindowDays: { past: 30, future: 120 },
    errorReporting: { endpoint: '', key: '', versionName: '1.0.0-a01dea98' },
  });
  // A number is no address, so it counts as not set and the whole config equals the default one.
  expect(configOf({ serverUrl: 42 })).toEqual(config);
});

test('takes the settings of the build', () => {
  // An empty `serverUrl` falls back to the default, while `websiteUrl` also moves the privacy
  // page.
  expect(configOf({ websiteUrl: 'https://clinic.org', serverUrl: '' })).toMatchObject({
    apiUrl: 'https://api.velno.example',
    shareViewerUrl: 'https://clinic.org',
    legal: { privacyUrl: 'https://clinic.org/privacy' },
  });
  // The build is for Android, where only the web client id counts.
  expect(configOf({ googleIosClientId: WEB_ID }).google.calendarAvailable).toBe(false);
  expect(configOf({ googleWebClientId: WEB_ID }).google.calendarAvailable).toBe(true);
});

test('has a switch for each feature that a build may turn on, and leaves it off', () => {
  // The names come from the JSON file, so a feature added there needs an export of the same name
  // that is false.
  const off = Object.keys(FEATURES).map((name) => [name, false]);
  expect(build).toMatchObject(Object.fromEntries(off));
});
