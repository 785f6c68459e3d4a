/*
 * Reads the settings from Expo's constants; without a configuration, the version is null and the
 * values undefined.
 */
import Constants from 'expo-constants';
import { Platform } from 'react-native';
import type { BuildSettings } from './build-settings.types';

export const buildSettings: BuildSettings = {
  release: process.env.NODE_ENV === 'production',
  platform: Platform.OS,
  version: Constants.expoConfig?.version ?? null,
  values: Constants.expoConfig?.extra,
};
