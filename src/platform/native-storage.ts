import { requireOptionalNativeModule } from 'expo';
import type { Bytes } from './bytes';
import type { Compression } from './compression.types';
import type { Encodings } from './encodings.types';

/** The app's own module for Android, in modules/velno-storage. */
interface NativeStorage extends Encodings, Compression {
  /**
   * Bytes of a file that the user picked, fewer where it ends. Rejects for a stream, which has no
   * positions.
   */
  readPart(uri: string, from: number, length: number): Promise<Bytes>;
  /** Resolves when no loss of power can take back what was written to the file. */
  syncFile(uri: string): Promise<void>;
  /** Null without an item, or when the key to it is gone for good. Rejects when it can't tell. */
  getSecureItem(name: string): Promise<string | null>;
  setSecureItem(name: string, value: string): Promise<void>;
}

/** Null in Expo Go, which has no modules of the app's own; all works there too, but slower. */
export const nativeStorage = requireOptionalNativeModule<NativeStorage>('VelnoStorage');
