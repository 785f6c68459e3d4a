import { buildSettings } from '@/platform/build-settings';
import { device } from '@/platform/device';
import { config } from '../config';

/** What every report says about the phone and the app. */
export function deviceContext() {
  return {
    appVersion: config.errorReporting.versionName || buildSettings.version || 'unknown',
    osVersion: `${device.osName} ${device.osVersion || (device.apiLevel ?? 'unknown')}`,
    deviceModel: [device.manufacturer, device.model].filter(Boolean).join(' ') || 'unknown',
  };
}
