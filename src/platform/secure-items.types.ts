/** When the system lets an item be read, and whether a device backup may carry it elsewhere. */
export type SecureItemAccessibility = 'afterFirstUnlock' | 'afterFirstUnlockThisDeviceOnly';

/**
 * Short secret texts, kept in the system's own key store. Names are of ASCII letters, digits, ".",
 * "-" and "_".
 */
export interface SecureItems {
  /** Null when nothing is stored under the name. */
  get(name: string): Promise<string | null>;
  set(name: string, value: string, accessibility: SecureItemAccessibility): Promise<void>;
  /** Does nothing when the item is missing. */
  remove(name: string): Promise<void>;
}
