import type { BuildSettings } from './build-settings.types';

// The bundler puts the app's configuration in the place of this name. Without a bundler, as in
// tests, there is none.
const manifest: unknown = process.env.APP_MANIFEST;

function entry(name: string): unknown {
  if (typeof manifest !== 'object' || manifest === null) return undefined;
  return new Map(Object.entries(manifest)).get(name);
}

const version = entry('version');

export const buildSettings: BuildSettings = {
  release: process.env.NODE_ENV === 'production',
  platform: 'web',
  version: typeof version === 'string' ? version : null,
  values: entry('extra'),
};
