/*
 * Reads and writes go through `nativeStorage` where there is one and through expo-secure-store
 * otherwise. Removal takes the second way in both cases, so items that `nativeStorage` writes must
 * stay where `deleteItemAsync` finds them.
 */
import * as SecureStore from 'expo-secure-store';
import { nativeStorage } from './native-storage';
import type { SecureItemAccessibility, SecureItems } from './secure-items.types';

const ACCESSIBLE: Record<SecureItemAccessibility, SecureStore.KeychainAccessibilityConstant> = {
  afterFirstUnlock: SecureStore.AFTER_FIRST_UNLOCK,
  afterFirstUnlockThisDeviceOnly: SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY,
};

const { getItemAsync, setItemAsync, deleteItemAsync } = SecureStore;

/** On Android the app reads and writes the package's items itself: SecureItems.kt tells why. */
export const secureItems: SecureItems = {
  get: (name) => (nativeStorage ? nativeStorage.getSecureItem(name) : getItemAsync(name)),

  // `accessibility` counts only in the second branch: it picks a keychain class, which only
  // Apple's systems have.
  set: (name, value, accessibility) =>
    nativeStorage
      ? nativeStorage.setSecureItem(name, value)
      : setItemAsync(name, value, { keychainAccessible: ACCESSIBLE[accessibility] }),

  remove: (name) => deleteItemAsync(name),
};
