/*
 * Exports six credentials, five of them with a card, then unzips the shared file and checks it
 * against its own table. Each card file holds its own name as text, so the content found under a
 * path shows which card landed there. The printer and the share sheet are mocked, while the store,
 * the file layer and the zip are used as they are.
 */
import { unzipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { credentialOf } from '@/domain/credentials/test-records';
import { parseCsv } from '@/domain/printing/csv';
import type { Attachment } from '@/domain/records/attachment';
import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
import { shareSheet } from '@/platform/share-sheet';
import { useStore } from '@/store/store';
import { PHOTO_FOLDER } from '../photos/photo-files';
import { exportCredentialPacket } from './credential-packet';

vi.mock('@/platform/pdf-printer', () => ({ pdfPrinter: { writesFiles: true, print: vi.fn() } }));

/**
 * Decoding undefined gives '', so a path that the archive lacks reads as an empty text instead of
 * throwing.
 */
const text = (bytes?: Uint8Array) => new TextDecoder().decode(bytes);

/** A card whose file holds its own name, unless it is gone. */
async function card(name: string, { gone = false, ...fields } = {}): Promise<Attachment> {
  const uri = `${PHOTO_FOLDER}${name}`;
  if (!gone) await files.writeText(uri, name);
  return { uri, mimeType: 'image/jpeg', ...fields };
}

test('the packet holds every card under the name that its table says', async () => {
  // Only Date is faked: the timers that the export may wait on still run. The date decides the
  // title and makes the sixth credential expire today.
  vi.useFakeTimers({ now: new Date('2026-03-05T12:00:00Z'), toFake: ['Date'] });
  // The HTML is written in place of a PDF, which lets the last check search the page's text.
  vi.mocked(pdfPrinter.print).mockImplementation((html, uri) => files.writeText(uri, html));
  const share = vi.spyOn(shareSheet, 'shareFile').mockResolvedValue();
  useStore.setState({
    credentials: [
      credentialOf({ id: '1', type: 'acls', attachment: await card('a') }),
      credentialOf({ id: '2', type: 'acls', name: 'ACLS 2', attachment: await card('b') }),
      credentialOf({ id: '3', type: 'acls', attachment: await card('c') }),
      credentialOf({ id: '4', type: 'acls', attachment: await card('d', { gone: true }) }),
      credentialOf({
        id: '5',
        type: 'other',
        name: 'Certificación, état',
        number: '=1+1',
        attachment: { ...(await card('e')), mimeType: 'application/pdf' },
      }),
      credentialOf({ id: '6', expiresOn: '2026-03-05' }),
    ],
  });

  // The one card left out is 'd', whose file was never written. The sixth credential has no card
  // and does not count.
  expect(await exportCredentialPacket()).toBe(1);
  const [uri = ''] = share.mock.calls[0] ?? [];
  expect(decodeURIComponent(uri)).toMatch(/\/Credential packet 2026-03-05\.zip$/);
  const packed = unzipSync(await files.readBytes(uri));

  const [columns = [], license, ...cards] = parseCsv(text(packed['credentials.csv']));
  expect(license).toEqual([
    'State license',
    '',
    '',
    'TX',
    '',
    '',
    '',
    '2026-03-05',
    'Expires today',
    '',
    'MD',
  ]);
  const paths = cards.map((row) => row[columns.indexOf('Attachment')]!);
  expect(new Set(paths).size).toBe(5);
  // The table has its own order: the license, stored last, comes first, and 'ACLS 2' follows the
  // unnamed ACLS cards. The '' is the missing card 'd', which still has a path in the table.
  expect(paths.map((path) => text(packed[path]))).toEqual(['a', 'c', '', 'b', 'e']);
  expect(paths.at(-1)).toBe('certificacion-etat.pdf');
  // The apostrophe keeps a spreadsheet from running '=1+1' as a formula.
  expect(cards.at(-1)?.slice(0, 3)).toEqual(['Other', 'Certificación, état', "'=1+1"]);
  expect(text(packed['Credential packet 2026-03-05.pdf'])).toContain('· 6 credentials');
});
