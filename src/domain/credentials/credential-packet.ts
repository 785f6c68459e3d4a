/*
 * Turns credentials into a packet, as CSV or as a printable HTML page. credentialPacketEntries
 * comes first: it sorts the credentials and names the files of their cards, and both outputs then
 * keep the order of the entries they are given. The CSV is driven by one table of columns, while
 * the page lays out its own narrower table. Both share statusText and take today as an argument,
 * so the same day gives the same status in each.
 */
import { toCsv } from '../printing/csv';
import { escapeHtml, htmlPage, lineHtml, tableHtml, type PaperOwner } from '../printing/html-page';
import {
  CREDENTIAL_TYPES,
  licenseTypeOf,
  type Credential,
  type CredentialType,
} from '../records/credential';
import { compareNames } from '../text/compare-text';
import { distinctNames, fileSlug } from '../text/file-names';
import { keepHyphens, plural } from '../text/phrases';
import type { DateKey } from '../values/date-key';
import { credentialStatus, daysUntilExpiry, expiryText } from './credential-expiry';
import { CREDENTIAL_TYPE_LABELS, credentialTitle, isUnissuedLicense } from './credential-title';

// What recruiters and credentialing staff get: all credentials in a table, and their cards.

export type CredentialPacketEntry = {
  readonly credential: Credential;
  /** The name of the attached card's file; none without a card. */
  readonly attachmentPath?: string;
};

const TITLE = 'Credential packet';

type Column = readonly [
  title: string,
  cell: (entry: CredentialPacketEntry, today: DateKey) => string | undefined,
];

/**
 * Headings and cells both come from this list, so a column added or moved here changes them
 * together. The HTML table doesn't follow it and has to be changed separately.
 */
const COLUMNS: readonly Column[] = [
  ['Type', ({ credential }) => CREDENTIAL_TYPE_LABELS[credential.type]],
  ['Name', ({ credential }) => credential.name],
  ['Number', ({ credential }) => credential.number],
  ['State', ({ credential }) => credential.state],
  ['Issuer', ({ credential }) => credential.issuer],
  ['Agency', ({ credential }) => credential.agency],
  ['Issued', ({ credential }) => credential.issuedOn],
  ['Expires', ({ credential }) => credential.expiresOn],
  ['Status', ({ credential }, today) => statusText(credential, today)],
  ['Attachment', ({ attachmentPath }) => attachmentPath],
  ['License type', ({ credential }) => ownLicenseType(credential)],
];

export const CREDENTIAL_PACKET_COLUMNS: readonly string[] = COLUMNS.map(([title]) => title);

export function credentialPacketTitle(today: DateKey): string {
  return `${TITLE} ${today}`;
}

/** By type, and within a type by title. */
export function credentialPacketEntries(
  credentials: readonly Credential[],
): CredentialPacketEntry[] {
  // The position in CREDENTIAL_TYPES is the sort rank. Equal types give a difference of 0, and
  // only then do the titles decide.
  const rank = new Map<CredentialType, number>(CREDENTIAL_TYPES.map((type, at) => [type, at]));
  const sorted = credentials
    .map((credential) => ({ credential, title: credentialTitle(credential) }))
    .sort(
      (a, b) =>
        rank.get(a.credential.type)! - rank.get(b.credential.type)! ||
        compareNames(a.title, b.title),
    );

  const withCard = sorted.filter(({ credential }) => credential.attachment);
  // The names are matched to the cards by position below, so they have to stay in the order of
  // withCard.
  const names = distinctNames(withCard.map(({ title }) => fileSlug(title, 'credential')));
  const paths = new Map(
    withCard.map(({ credential }, at) => {
      const isPdf = credential.attachment?.mimeType === 'application/pdf';
      // The key is the credential object itself, not its id, so the lookup below works only with
      // the same objects.
      return [credential, `${names[at]}.${isPdf ? 'pdf' : 'jpg'}`];
    }),
  );
  return sorted.map(({ credential }) => ({ credential, attachmentPath: paths.get(credential) }));
}

/** A cell for each column. */
export function packetRow(entry: CredentialPacketEntry, today: DateKey): string[] {
  // An undefined value becomes an empty cell rather than being left out, which keeps later cells
  // under their headings.
  return COLUMNS.map(([, cell]) => cell(entry, today) ?? '');
}

function ownLicenseType(credential: Credential): string | undefined {
  return credential.type === 'state_license' ? licenseTypeOf(credential) : undefined;
}

function statusText(credential: Credential, today: DateKey): string {
  // This has to come before the expiry: a license that was only applied for has no expiry date
  // either and would read as one that never runs out.
  if (isUnissuedLicense(credential)) return 'Not issued yet';
  const daysLeft = daysUntilExpiry(credential, today);
  if (daysLeft === undefined) return 'No expiry';
  // Only the status "current" hides the count: 121 days left read "Current", 120 read "Expires in
  // 120 days" and -1 reads "Expired yesterday".
  return credentialStatus(credential, today) === 'current' ? 'Current' : expiryText(daysLeft);
}

export function credentialPacketToCsv(
  entries: readonly CredentialPacketEntry[],
  today: DateKey,
): string {
  return toCsv([CREDENTIAL_PACKET_COLUMNS, ...entries.map((entry) => packetRow(entry, today))]);
}

/**
 * Fits the eleven CSV columns into seven: name, license type and file name go below the type, and
 * the agency below the issuer.
 */
export function credentialPacketToHtml(
  entries: readonly CredentialPacketEntry[],
  today: DateKey,
  owner?: PaperOwner,
): string {
  const rows = entries.map(({ credential, attachmentPath }) => {
    const { type, name, number = '', state = '', issuer = '', agency } = credential;
    // Missing parts are dropped before joining, so that no separator is left over: a DO license
    // without a name or a card shows just "DO".
    const about = [name, ownLicenseType(credential), attachmentPath].filter(Boolean).join(' · ');
    return [
      { text: CREDENTIAL_TYPE_LABELS[type], detail: about },
      number,
      state,
      { text: issuer, detail: agency ?? '' },
      keepHyphens(credential.issuedOn ?? ''),
      keepHyphens(credential.expiresOn ?? ''),
      statusText(credential, today),
    ];
  });
  return htmlPage(
    [
      `<h1>${escapeHtml(TITLE)}</h1>`,
      lineHtml('muted', `As of ${today} · ${plural(entries.length, 'credential')}`),
      tableHtml(rows, 0, ['Type', 'Number', 'State', 'Issuer', 'Issued', 'Expires', 'Status']),
    ].join('\n'),
    TITLE,
    owner,
  );
}
