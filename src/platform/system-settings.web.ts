import type { SystemSettings } from './system-settings.types';

/** Browsers let no page open their settings: the user finds them beside the address. */
export const systemSettings: SystemSettings = { canOpen: false, async openApp() {} };
