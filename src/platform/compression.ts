import type { Compression } from './compression.types';
import { compression as scripted } from './compression.web';
import { nativeStorage } from './native-storage';

// A phone's script engine would take a fifth of a second for the checksum of a single photo.
export const compression: Compression = nativeStorage ?? scripted;
