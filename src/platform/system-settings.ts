/*
 * Opens the app's own page in the system's settings.
 */
import { Linking } from 'react-native';
import type { SystemSettings } from './system-settings.types';

export const systemSettings: SystemSettings = {
  canOpen: true,
  openApp: () => Linking.openSettings(),
};
