import Constants from 'expo-constants';
import type { BuildSettings } from './build-settings.types';

export const buildSettings: BuildSettings = {
  release: process.env.NODE_ENV === 'production',
  version: Constants.expoConfig?.version ?? null,
  values: Constants.expoConfig?.extra,
};
