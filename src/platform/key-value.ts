/*
 * Hands each call straight to AsyncStorage and returns its promise, so a failure there reaches the
 * caller as a rejection.
 */
import AsyncStorage from '@react-native-async-storage/async-storage';
import type { KeyValue } from './key-value.types';

export const keyValue: KeyValue = {
  get: (name) => AsyncStorage.getItem(name),
  set: (name, value) => AsyncStorage.setItem(name, value),
  remove: (name) => AsyncStorage.removeItem(name),
  clear: () => AsyncStorage.clear(),
};
