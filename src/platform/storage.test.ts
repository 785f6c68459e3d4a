/*
 * Checks the stored files, secure items and plain values through their public methods, against
 * storage that outlives the modules using it. Only the test of the earlier format goes around them
 * and puts a record straight into the `files` store with `transact`. The tests share that storage,
 * so they keep apart by using folders and names of their own.
 */
import { describe, expect, it, vi } from 'vitest';
import { transact } from './browser-database';
import { files } from './files';
import { keyValue } from './key-value';
import { secureItems } from './secure-items';

const folder = `${files.documentDirectory}photos/`;
const bytes = (text: string) => new TextEncoder().encode(text);

describe('files', () => {
  it('keeps files, secure items and plain values when the app starts again', async () => {
    await files.writeText(`${folder}a.txt`, 'Zürich ☀');
    await secureItems.set('key', 'secret', 'afterFirstUnlock');
    await keyValue.set('theme', 'dark');

    // Empties the module cache, so the imports below run the modules anew: what they still find
    // comes from storage, not from variables of the first copies.
    vi.resetModules();
    const restarted = await import('./files');
    expect(await restarted.files.readText(`${folder}a.txt`)).toBe('Zürich ☀');
    expect(await (await import('./secure-items')).secureItems.get('key')).toBe('secret');
    expect(await (await import('./key-value')).keyValue.get('theme')).toBe('dark');
  });

  it('moves over an existing file in one step', async () => {
    const [from, to] = [`${folder}new`, `${folder}old`];
    await files.writeText(to, 'old');
    await files.writeText(from, 'new');

    const seen = new Set<string>();
    // Not awaited yet, so that the reads of the next line can fall before, during and after the
    // move. A moment without the target would make `readText` reject.
    const moving = files.move(from, to);
    for (let read = 0; read < 5; read += 1) seen.add(await files.readText(to));
    await moving;

    expect([...seen].filter((text) => text !== 'old' && text !== 'new')).toEqual([]);
    expect(await files.readText(to)).toBe('new');
    expect(await files.info(from)).toBeNull();

    // A move that writes the target and then deletes the source would lose the file here, where
    // both are one.
    await files.move(to, to);
    expect(await files.readText(to)).toBe('new');
  });

  it('lists the files of one folder and removes folders with all they hold', async () => {
    const root = `${files.cacheDirectory}list/`;
    await files.writeBytes(`${root}b`, bytes('12345'));
    await files.writeBytes(`${root}a`, bytes(''));
    await files.writeBytes(`${root}deeper/c`, bytes('c'));
    // Its name begins like the folder's but lacks the slash: removing by the prefix `list` instead
    // of `list/` would take it too.
    await files.writeBytes(`${files.cacheDirectory}list-of-others`, bytes('kept'));

    // Written as b, a and expected as a, b; the file one level deeper belongs to neither name
    // list.
    expect(await files.list(root)).toEqual(['a', 'b']);
    expect(await files.listFolders(root)).toEqual(['deeper']);
    expect(await files.readStart(`${root}b`, 2)).toEqual(bytes('12'));
    expect(await files.info(`${root}b`)).toMatchObject({ size: 5 });

    await files.remove(root);
    expect(await files.list(root)).toEqual([]);
    expect(await files.info(`${root}deeper/c`)).toBeNull();
    expect(await files.info(`${files.cacheDirectory}list-of-others`)).not.toBeNull();
  });

  it('reads what an earlier version stored as bytes, until it is saved again', async () => {
    const uri = `${folder}earlier`;
    // The size expected below, 7, is the number of letters in "earlier", one byte each.
    const stored = { bytes: bytes('earlier'), modifiedAt: 1 };
    await transact('files', 'readwrite', (store) => store.put(stored, uri));
    expect(await files.info(uri)).toEqual({ size: 7, modifiedAt: 1 });
    expect(await files.readStart(uri, 2)).toEqual(bytes('ea'));
    await files.copy(uri, `${uri}-copy`);
    expect(await files.readText(`${uri}-copy`)).toBe('earlier');
    await files.writeText(uri, 'new');
    expect(await files.readText(uri)).toBe('new');
  });

  it('gives names as plain text, and texts whole', async () => {
    const root = `${files.cacheDirectory}names/`;
    // The name is encoded once in the URI, its "%" as "%25", and has to come back decoded once.
    // The text starts with a byte order mark, which a `TextDecoder` drops by default.
    await files.writeText(`${root}${encodeURIComponent('Rota – 50%')}/a%20b.csv`, '\uFEFFa,b');
    expect(await files.listFolders(root)).toEqual(['Rota – 50%']);
    const folder = `${root}${encodeURIComponent('Rota – 50%')}/`;
    expect(await files.list(folder)).toEqual(['a b.csv']);
    expect(await files.readText(`${folder}a%20b.csv`)).toBe('\uFEFFa,b');
  });

  it('rejects what needs a missing file, and tells a missing one from an empty one', async () => {
    const missing = `${folder}missing`;
    await files.writeText(`${folder}kept`, 'kept');
    await expect(files.readText(missing)).rejects.toThrow();
    await expect(files.readBytes(missing)).rejects.toThrow();
    // The target exists already, so a failed copy or move can be seen to leave its text alone.
    await expect(files.copy(missing, `${folder}kept`)).rejects.toThrow();
    await expect(files.move(missing, `${folder}kept`)).rejects.toThrow();
    await files.remove(missing);
    expect(await files.readText(`${folder}kept`)).toBe('kept');
    expect(await files.list(`${folder}none/`)).toEqual([]);
  });
});

describe('secure items', () => {
  it('refuses a name that a phone would refuse', async () => {
    // The slash is outside the pattern that the browser's `set` tests before it opens the store.
    await expect(secureItems.set('a/b', 'secret', 'afterFirstUnlock')).rejects.toThrow();
    expect(await secureItems.get('none')).toBeNull();
  });
});
