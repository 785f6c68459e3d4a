import { transact } from './browser-database';
import type { SecureItems } from './secure-items.types';

/** The names that a phone takes. */
const NAME = /^[\w.-]+$/;

/** A browser has no key store: the items lie in its database, open to whoever can read that. */
export const secureItems: SecureItems = {
  async get(name) {
    const value = await transact<string | undefined>('secureItems', 'readonly', (store) =>
      store.get(name),
    );
    return value ?? null;
  },

  async set(name, value) {
    if (!NAME.test(name)) throw new Error(`A phone has no secure items named "${name}"`);
    await transact('secureItems', 'readwrite', (store) => store.put(value, name));
  },

  async remove(name) {
    await transact('secureItems', 'readwrite', (store) => store.delete(name));
  },
};
