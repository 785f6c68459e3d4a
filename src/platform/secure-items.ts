import * as SecureStore from 'expo-secure-store';

import type { SecureItemAccessibility, SecureItems } from './secure-items.types';

const ACCESSIBLE: Record<SecureItemAccessibility, SecureStore.KeychainAccessibilityConstant> = {
  afterFirstUnlock: SecureStore.AFTER_FIRST_UNLOCK,
  afterFirstUnlockThisDeviceOnly: SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY,
};

export const secureItems: SecureItems = {
  get: (name) => SecureStore.getItemAsync(name),
  set: (name, value, accessibility) =>
    SecureStore.setItemAsync(name, value, { keychainAccessible: ACCESSIBLE[accessibility] }),
  remove: (name) => SecureStore.deleteItemAsync(name),
};
