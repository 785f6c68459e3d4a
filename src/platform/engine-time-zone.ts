/*
 * Restarts the app so that it takes up the new zone.
 */
import { reloadAppAsync } from 'expo';
import type { EngineTimeZone } from './engine-time-zone.types';

export const engineTimeZone: EngineTimeZone = {
  adopt: () => reloadAppAsync('The time zone has changed'),
};
