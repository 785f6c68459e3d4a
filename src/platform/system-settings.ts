import { Linking } from 'react-native';
import type { SystemSettings } from './system-settings.types';

export const systemSettings: SystemSettings = { openApp: () => Linking.openSettings() };
