import { buildSettings } from '@/platform/build-settings';
import { createConfig } from './config';
import type FEATURES from './features.json';
import { readSettings } from './read-settings';

/** The settings as the build gave them, for the one service that each belongs to. */
export const settings = readSettings(buildSettings.values);

export const config = createConfig(settings, buildSettings);

const features: readonly string[] = settings.features.split(',');
const isOn = (name: keyof typeof FEATURES): boolean => features.includes(name);

// All of these are built. A switch only shows or hides a feature, and features.json names it for
// the build.
export const shareLinksEnabled = isOn('shareLinksEnabled');
export const hiringEnabled = isOn('hiringEnabled');
export const drivesEnabled = isOn('drivesEnabled');
export const emailForwardingEnabled = isOn('emailForwardingEnabled');
export const calendarAutoAddAvailable = isOn('calendarAutoAddAvailable');
