import * as SecureStore from 'expo-secure-store';
import { nativeStorage } from './native-storage';
import type { SecureItemAccessibility, SecureItems } from './secure-items.types';

const ACCESSIBLE: Record<SecureItemAccessibility, SecureStore.KeychainAccessibilityConstant> = {
  afterFirstUnlock: SecureStore.AFTER_FIRST_UNLOCK,
  afterFirstUnlockThisDeviceOnly: SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY,
};

export const secureItems: SecureItems = {
  get: (name) => SecureStore.getItemAsync(name),

  async set(name, value, accessibility) {
    await SecureStore.setItemAsync(name, value, { keychainAccessible: ACCESSIBLE[accessibility] });
    // On a full disk the system keeps the item in memory alone, and the call above doesn't tell.
    if ((await nativeStorage?.syncSecureItems()) === false) {
      throw new Error(`The item "${name}" could not be saved`);
    }
  },

  remove: (name) => SecureStore.deleteItemAsync(name),
};
