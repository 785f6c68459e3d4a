import type { DataExport } from '@/domain/data-export/data-export';
import { DATA_IMPORT_MAX_BYTES } from '@/domain/data-export/data-import';
import { mapPhotoRefs } from '@/domain/receipts/photos/photo-references';
import { joinBytes, type Bytes } from '@/platform/bytes';
import { idle } from '@/platform/idle';

/** A few milliseconds of work on a slow phone: all of them would hold up the screen for seconds. */
const RECORDS = 256;

const encoder = new TextEncoder();

type RewritePhoto = (uri: string) => string | undefined;

/**
 * The JSON text of an export in UTF-8, indented for the person who opens it. One that would then be
 * too large for an import does without.
 */
export async function dataExportText(
  envelope: DataExport,
  rewritePhoto: RewritePhoto = () => undefined,
): Promise<Bytes> {
  const text = await textOf(envelope, rewritePhoto, (part) => part);
  if (text.length <= DATA_IMPORT_MAX_BYTES) return text;
  return textOf(envelope, rewritePhoto, (part) => part.replaceAll(/\n +/g, '\n'));
}

async function textOf(
  envelope: DataExport,
  rewritePhoto: RewritePhoto,
  laidOut: (part: string) => string,
): Promise<Bytes> {
  const parts: Bytes[] = [];
  const write = (part: string) => parts.push(encoder.encode(laidOut(part)));
  const { data } = envelope;
  const textOfMember = (key: string, value: unknown) =>
    indented(mapPhotoRefs({ [key]: value }, rewritePhoto)[key]);

  const [before = '', after = ''] = indented({ ...envelope, data: null }, '').split(NO_DATA);
  write(`${before}\n  "data": {`);
  let separator = '';
  for (const [key, value] of Object.entries(data)) {
    write(`${separator}\n    ${JSON.stringify(key)}: `);
    separator = ',';
    if (!Array.isArray(value) || value.length <= RECORDS) {
      write(textOfMember(key, value));
      continue;
    }
    for (let from = 0; from < value.length; from += RECORDS) {
      await idle.next();
      const list = textOfMember(key, value.slice(from, from + RECORDS));
      write((from === 0 ? '[' : ',') + list.slice(1, -END_OF_LIST.length));
    }
    write(END_OF_LIST);
  }
  write(`${separator && '\n  '}}${after}`);
  return joinBytes(parts);
}

/** Where the data goes. No text in an export holds a line break as it is. */
const NO_DATA = '\n  "data": null';

const END_OF_LIST = '\n    ]';

function indented(value: unknown, margin = '    '): string {
  return JSON.stringify(value, null, 2).replaceAll('\n', `\n${margin}`);
}
