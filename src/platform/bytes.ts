/** Bytes in memory of their own. Memory that threads share is not taken everywhere. */
export type Bytes = Uint8Array<ArrayBuffer>;
