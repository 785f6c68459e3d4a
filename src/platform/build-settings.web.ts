import type { BuildSettings } from './build-settings.types';

// The bundler puts the app's configuration, as JSON, in the place of this name. Without a bundler,
// as in tests, there is none.
const manifest: unknown = JSON.parse(process.env.APP_MANIFEST ?? '{}');

const entries = new Map<string, unknown>(Object.entries(manifest ?? {}));
const version = entries.get('version');

export const buildSettings: BuildSettings = {
  release: process.env.NODE_ENV === 'production',
  platform: 'web',
  version: typeof version === 'string' ? version : null,
  values: entries.get('extra'),
};
