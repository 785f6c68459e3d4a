import type { Encodings } from './encodings.types';
import { encodings as scripted } from './encodings.web';
import { nativeStorage } from './native-storage';

// A phone's script engine interprets every step. For ten years of data, the loops over all bytes
// would alone take seconds of each start.
export const encodings: Encodings = nativeStorage ?? scripted;
