/*
 * Times the two steps that turn an accountant's package into a sealed link: encoding it to bytes
 * and wrapping these in an envelope. The steps run one after the other, and the envelope gets
 * bytes that were encoded beforehand, so its figure leaves the encoding out.
 */
import { sealShare, type ShareCrypto } from '../src/domain/share-links/envelope';
import { encodeSharePackage, type SharePackage } from '../src/domain/share-links/share-package';
import { stepPrinter } from './steps';
import { receiptsText, tenYearStore } from './ten-year-store';

// What the script does to seal a link of 5 MB. A phone encrypts beside it.

const same = async (_parameters: object, _key: unknown, bytes: Uint8Array<ArrayBuffer>) =>
  bytes.buffer;
/**
 * `encrypt` hands back the buffer it was given, without a copy, so that the figures hold only the
 * script's own work.
 */
const crypto: ShareCrypto = {
  randomBytes: (count) => new Uint8Array(count),
  subtle: { importKey: async () => undefined, encrypt: same, decrypt: same },
};
const key = new Uint8Array(32);
const now = new Date();

/**
 * The PDF's text has 8 × 500,000 = 4,000,000 characters, a multiple of four, as base64 without
 * padding has to be.
 */
const record: SharePackage = {
  kind: 'velno-accountant-package',
  version: 1,
  title: '2025 accountant package',
  generatedAt: now.toISOString(),
  summary: [],
  notes: [],
  files: [
    {
      path: 'accountant-package.pdf',
      title: 'PDF',
      mediaType: 'application/pdf',
      base64: 'JVBERi0x'.repeat(500_000),
    },
    {
      path: 'receipts.csv',
      title: 'Receipt ledger',
      mediaType: 'text/csv',
      text: receiptsText(900_000),
    },
  ],
};

async function run(): Promise<void> {
  const receipts = JSON.stringify(tenYearStore().receipts.slice(0, 1000));
  const print = await stepPrinter(
    'Sealing a link of 5 MB, against JSON.parse of 1,000 receipts',
    () => JSON.parse(receipts),
  );
  const plaintext = encodeSharePackage(record);
  await print(
    'the package as ASCII',
    () => record,
    async (files) => encodeSharePackage(files),
  );
  await print(
    'its envelope',
    () => plaintext,
    (bytes) => sealShare(crypto, { key, plaintext: bytes, now }),
  );
}

// The benches are bundled as an `iife`, which can't hold an `await` at the top level.
void run();
