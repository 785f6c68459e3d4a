import { buildSettings } from '@/platform/build-settings';
import { createConfig } from './config';
import { readSettings } from './read-settings';

export type { Config } from './config';
export {
  googleOAuthClientId,
  isGoogleCalendarConfigured,
  microsoftOAuthClientId,
} from './client-ids';

/** The settings as the build gave them, for the one service that each belongs to. */
export const settings = readSettings(buildSettings.values);

export const config = createConfig(settings, buildSettings);
