/*
 * Collects the facts about app and phone once, when the module loads; they are plain values, so
 * reading them later costs nothing.
 */
import * as Application from 'expo-application';
import * as ExpoDevice from 'expo-device';
import { Platform } from 'react-native';
import type { Device } from './device.types';

export const device: Device = {
  appVersion: Application.nativeApplicationVersion,
  buildNumber: Application.nativeBuildVersion,
  osName: Platform.OS,
  osVersion: ExpoDevice.osVersion,
  apiLevel: ExpoDevice.platformApiLevel,
  manufacturer: ExpoDevice.manufacturer,
  model: ExpoDevice.modelName,
};
