/** As many arguments as a call takes on every script engine. */
const STEP = 4096;

const CONTINUES = 0x80;

/**
 * The text of UTF-8 bytes. `TextDecoder` is itself a script on phones, and loops over every byte;
 * here the engine's own functions do the work, a piece at a time. Throws when the bytes are not
 * UTF-8.
 */
export function textFromUtf8(bytes: Uint8Array): string {
  let text = '';
  for (let from = 0; from < bytes.length; ) {
    let to = Math.min(from + STEP, bytes.length);
    while (to > from + 1 && to < bytes.length && (bytes[to]! & 0xc0) === CONTINUES) to -= 1;

    const characters: string = Reflect.apply(String.fromCharCode, null, bytes.subarray(from, to));
    // One character for each byte so far. The escapes of those beyond ASCII decode as UTF-8.
    text += /[\x80-\xff]/.test(characters) ? decodeURIComponent(escape(characters)) : characters;
    from = to;
  }
  return text;
}
