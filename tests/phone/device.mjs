/*
 * Runs the built app in a Node.js process as if on a phone, under the orders of a parent process.
 * The native side is bundled and run first in a fresh context, then the app's script, which finds
 * its globals there, and then the phone is started. From outside, that context gets the host
 * object, the start time and the manifest. Afterwards each message from the parent calls one
 * function of the phone. Files and items lie in the storage folder, so a new process on the same
 * folder finds them again.
 */
import crypto from 'node:crypto';
import fs from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import vm from 'node:vm';
import zlib from 'node:zlib';
// The process that plays the phone: node device.mjs FOLDER TIME. The folder is its storage, the time
// what its clock shows. It does what its parent process tells it, and tells of every fault.
import { build } from 'esbuild';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));
const [storage, startsAt] = process.argv.slice(2);

/**
 * Something thrown that isn't an error has no stack and is told as it is.
 */
const fault = (kind, about) => process.send({ fault: `${kind}: ${about?.stack ?? about}` });
process.on('uncaughtException', (error) => fault('uncaught', error));
process.on('unhandledRejection', (error) => fault('unhandled', error));
// Without its parent the process would live on for as long as the app has timers.
process.on('disconnect', () => process.exit());

const at = (uri) => join(storage, decodeURIComponent(uri.replace(/^file:\/\//, '')));

const itemsFile = join(storage, 'items.json');
const items = fs.existsSync(itemsFile) ? JSON.parse(fs.readFileSync(itemsFile, 'utf8')) : {};

const host = {
  fault,
  now: () => performance.now(),
  setTimeout,
  clearTimeout,
  setInterval,
  clearInterval,
  queueMicrotask,
  btoa,
  atob,
  encode: (text) => Buffer.from(text),
  decode: (bytes) => Buffer.from(bytes).toString(),
  toHex: (bytes) => Buffer.from(bytes).toString('hex'),
  fromHex: (digits) => Buffer.from(digits, 'hex'),

  deflate: (bytes, format) =>
    format === 'raw' ? zlib.deflateRawSync(bytes) : zlib.deflateSync(bytes),
  // The limit makes zlib throw once the output would grow past it.
  inflate: (bytes, format, limit) =>
    (format === 'raw' ? zlib.inflateRawSync : zlib.inflateSync)(bytes, { maxOutputLength: limit }),
  crc32: (bytes) => zlib.crc32(bytes),

  randomBytes: (count) => crypto.randomBytes(count),
  randomUUID: () => crypto.randomUUID(),
  sha256: (bytes) => crypto.createHash('sha256').update(bytes).digest(),
  seal(key, nonce, plain, about) {
    const cipher = crypto.createCipheriv('aes-256-gcm', key, nonce);
    if (about) cipher.setAAD(about);
    // The 16 bytes of the tag go last, where unseal cuts them off: 100 bytes become 116.
    return Buffer.concat([cipher.update(plain), cipher.final(), cipher.getAuthTag()]);
  },
  unseal(key, nonce, sealed, about) {
    const cipher = crypto.createDecipheriv('aes-256-gcm', key, nonce);
    if (about) cipher.setAAD(about);
    cipher.setAuthTag(sealed.subarray(-16));
    // final() throws when key, nonce, additional data or bytes differ from those at sealing.
    return Buffer.concat([cipher.update(sealed.subarray(0, -16)), cipher.final()]);
  },

  kind(uri) {
    const entry = fs.statSync(at(uri), { throwIfNoEntry: false });
    return entry ? (entry.isDirectory() ? 'folder' : 'file') : null;
  },
  modifiedAt: (uri) => fs.statSync(at(uri)).mtimeMs,
  read: (uri) => fs.readFileSync(at(uri)),
  write: (uri, content, append) => fs.writeFileSync(at(uri), content, { flag: append ? 'a' : 'w' }),
  copy: (from, to) => fs.copyFileSync(at(from), at(to)),
  move: (from, to) => fs.renameSync(at(from), at(to)),
  remove: (uri) => fs.rmSync(at(uri), { recursive: true }),
  makeFolder: (uri) => fs.mkdirSync(at(uri), { recursive: true }),
  list: (uri) => fs.readdirSync(at(uri)),

  item: (store, name) => items[store]?.[name] ?? null,
  setItem(store, name, value) {
    // An undefined value is dropped by JSON and read back as null, which is how a single item is
    // deleted.
    items[store] = { ...items[store], [name]: value };
    fs.writeFileSync(itemsFile, JSON.stringify(items));
  },
  clearItems(store) {
    items[store] = {};
    fs.writeFileSync(itemsFile, JSON.stringify(items));
  },
};

/** The app's configuration, which the phone's build carries beside the code. */
function manifest() {
  // Without a collector the app would keep its failures to itself.
  process.env.VELNO_REPORTS_URL = 'https://reports.example';
  process.env.VELNO_REPORTS_KEY = '0123456789ab:0123456789abcdef0123456789abcdef';
  const { getConfig } = createRequire(import.meta.url)('expo/config');
  const options = { isPublicConfig: true, skipSDKVersionRequirement: true };
  return JSON.stringify(getConfig(ROOT, options).exp);
}

const native = await build({
  entryPoints: [join(ROOT, 'tests/phone/native/phone.mjs')],
  bundle: true,
  write: false,
});
const scripts = join(ROOT, 'dist/phone/_expo/static/js/android');
/**
 * The first entry is taken whatever its name, so the folder must hold just the one bundle.
 */
const app = join(scripts, fs.readdirSync(scripts)[0]);

const engine = vm.createContext({ host, startsAt, manifest: manifest() });
vm.runInContext(native.outputFiles[0].text, engine, { filename: 'native.js' });
vm.runInContext(fs.readFileSync(app, 'utf8'), engine, { filename: app });
engine.phone.start();

// The id lets the parent match answers that come out of order. A call that throws sends no answer
// but ends up as an unhandled fault.
process.on('message', async ({ id, name, values }) => {
  process.send({ id, result: await engine.phone[name](...values) });
});
// Told last, when the handler above is already listening.
process.send({ started: true });
