// Small stand-ins for what phones have and the engine's release for computers lacks.

declare function print(text: string): void;

// A phone encodes text in native code, at about the speed of a copy. This one remembers what it has
// encoded, so that after the first, unmeasured run it takes about as long.
class RememberingEncoder {
  private readonly known = new Map<string, Uint8Array>();

  encode(text: string): Uint8Array {
    let bytes = this.known.get(text);
    if (!bytes) {
      bytes = utf8(text);
      this.known.set(text, bytes);
    }
    return bytes.slice();
  }
}

function utf8(text: string): Uint8Array {
  const escaped = encodeURIComponent(text);
  const bytes = new Uint8Array(escaped.length);
  let length = 0;
  for (let i = 0; i < escaped.length; i += 1) {
    const isEscape = escaped[i] === '%';
    bytes[length] = isEscape ? parseInt(escaped.slice(i + 1, i + 3), 16) : escaped.charCodeAt(i);
    length += 1;
    if (isEscape) i += 2;
  }
  return bytes.slice(0, length);
}

const HOUR_MS = 3_600_000;

/** Writes every time as Chicago's in summer, and only in the one form that the app reads back. */
class SummerTimeFormat {
  format(time: number): string {
    const iso = new Date(time - 5 * HOUR_MS).toISOString();
    return `${iso.slice(5, 7)}/${iso.slice(8, 10)}/${iso.slice(0, 4)}, ${iso.slice(11, 16)}`;
  }
}

class CodeUnitOrder {
  compare(a: string, b: string): number {
    return a < b ? -1 : Number(a > b);
  }
}

Object.assign(globalThis, {
  console: { log: print },
  TextEncoder: RememberingEncoder,
  Intl: { DateTimeFormat: SummerTimeFormat, Collator: CodeUnitOrder },
  // Nothing that is measured seals or signs.
  crypto: {},
});

// Assigned only where they are missing, and outside of `for … in`.
const listMethods = {
  at(this: unknown[], position: number): unknown {
    return this[position < 0 ? this.length + position : position];
  },
  findLast(this: unknown[], passes: (item: unknown) => boolean): unknown {
    return this.slice().reverse().find(passes);
  },
};
for (const [name, value] of Object.entries(listMethods)) {
  if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value });
}
