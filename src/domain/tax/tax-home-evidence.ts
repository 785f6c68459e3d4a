/*
 * Lists the kinds of documents that can support a tax home, and derives from a stored record the
 * state of each kind and the export paths of its photos. The list sets the order in both the
 * report and the export.
 */
import { photoExtension } from '../receipts/photos/photo-keys';
import type {
  TaxHomeEvidenceItem,
  TaxHomeEvidenceKind,
  TaxHomeRecord,
} from '../records/tax-home-record';
import { plural } from '../text/phrases';
import { evidenceItem } from './tax-home-record';

/** What can show that the user has a main home, in the order in which it is listed. */
export const TAX_HOME_EVIDENCE: readonly {
  kind: TaxHomeEvidenceKind;
  label: string;
  detail: string;
}[] = [
  {
    kind: 'mortgage_or_lease',
    label: 'Mortgage or lease',
    detail: 'A statement or signed lease for your main home.',
  },
  {
    kind: 'utilities',
    label: 'Utility bills',
    detail: 'Recent bills in your name at your main home.',
  },
  {
    kind: 'voter_registration',
    label: 'Voter registration',
    detail: 'Registered to vote at your tax home address.',
  },
  {
    kind: 'drivers_license',
    label: "Driver's license",
    detail: 'Issued by your tax home state, showing that address.',
  },
];

export type EvidenceState = 'attached' | 'on_file' | 'missing';

export const EVIDENCE_STATE_LABELS: Readonly<Record<EvidenceState, string>> = {
  attached: 'Attached',
  on_file: 'On file',
  missing: 'Missing',
};

export function evidenceState({ onFile, attachments }: TaxHomeEvidenceItem): EvidenceState {
  // Photos outrank the mark: an item with photos is attached even when `onFile` is false.
  if (attachments.length > 0) return 'attached';
  // A mark that was never set and one set to false both read as missing.
  return onFile ? 'on_file' : 'missing';
}

/** "2 photos", "On file" or "Missing" */
export function evidenceStateText(item: TaxHomeEvidenceItem): string {
  const state = evidenceState(item);
  return state === 'attached'
    ? plural(item.attachments.length, 'photo')
    : EVIDENCE_STATE_LABELS[state];
}

/** The folder of the photos in what is exported. */
export const TAX_HOME_EVIDENCE_DIR = 'tax-home-evidence';

/** Each photo with its path in an export: "tax-home-evidence/drivers-license-2.png". */
export function taxHomeEvidenceFiles(record: TaxHomeRecord): { imageUri: string; path: string }[] {
  // Walks the fixed list, not the record, so kinds without photos simply add nothing.
  return TAX_HOME_EVIDENCE.flatMap(({ kind }) =>
    evidenceItem(record, kind).attachments.map(({ imageUri }, position) => {
      // Numbering starts at 1 for each kind and follows the position, so removing a photo
      // renumbers the later ones. The second photo of `drivers_license` becomes
      // "drivers-license-2".
      const name = `${kind.replaceAll('_', '-')}-${position + 1}`;
      return { imageUri, path: `${TAX_HOME_EVIDENCE_DIR}/${name}.${photoExtension(imageUri)}` };
    }),
  );
}
