/*
 * `localStorage` works synchronously; the async methods turn what it throws, as when it is full,
 * into a rejection.
 */
import type { KeyValue } from './key-value.types';

export const keyValue: KeyValue = {
  async get(name) {
    return localStorage.getItem(name);
  },

  async set(name, value) {
    localStorage.setItem(name, value);
  },

  async remove(name) {
    localStorage.removeItem(name);
  },

  async clear() {
    localStorage.clear();
  },
};
