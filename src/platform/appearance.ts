/*
 * Passes the wanted scheme on to React Native's own `Appearance`.
 */
import { Appearance as System } from 'react-native';
import type { Appearance } from './appearance.types';

export const appearance: Appearance = {
  override: (scheme) => System.setColorScheme(scheme),
};
