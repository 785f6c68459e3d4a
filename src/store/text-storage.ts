import type { Bytes } from '@/platform/bytes';

/**
 * A text to save, or the way to make it, also in UTF-8. Saves wait for a quiet moment and only the
 * last one is written, so a text that is dear to make is better made then.
 */
export type SavedText = string | (() => string | Promise<string | Bytes>);

/** Where the store keeps its text. */
export interface TextStorage {
  /** Null when nothing is stored; rejects when it can't be read now. */
  getItem(name: string): Promise<string | null>;
  setItem(name: string, text: SavedText): void;
  removeItem(name: string): Promise<void>;
}
