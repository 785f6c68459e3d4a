/*
 * Names only the system; the other facts stay null in a browser.
 */
import type { Device } from './device.types';

export const device: Device = {
  appVersion: null,
  buildNumber: null,
  osName: 'web',
  osVersion: null,
  apiLevel: null,
  manufacturer: null,
  model: null,
};
