/*
 * Builds one small export, changes a field or its data, and reads it back to pin down what is
 * accepted, refused or set aside. The simpler cases stop at readDataExport. The rest go through
 * readDataImport and then planDataImport, which tells what an import would do to a store, and
 * mergeDataImport, which gives the resulting state. Cases share the export built at the top and
 * spread it into copies, so it must not be mutated. The cases with huge input carry time limits:
 * there the speed of the answer is tested as much as the answer.
 */
import { describe, expect, it, test } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { DEFAULT_REMINDER_TEMPLATE } from '../records/email-template';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { buildDataExport, readDataExport } from './data-export';
import {
  importFileDisplayName,
  mergeDataImport,
  planDataImport,
  readDataImport,
} from './data-import';

const AT = '2026-03-02T16:00:00.000Z';
/**
 * Mixes what belongs in an export with what doesn't. The session and cloudBackup are on the
 * excluded list, and drives must not come through either. The null billingIdentity must survive,
 * because the export leaves out undefined values and not null ones.
 */
const state = {
  receipts: [receiptOf({ id: 'r' })],
  homeCurrency: 'EUR',
  billingIdentity: null,
  session: { userId: 'a' },
  drives: [{ id: 'd' }],
  deletedRecords: { trips: [] },
  cloudBackup: { passthrough: { keys: {}, stamps: { later: AT }, records: {} } },
};
const exported = buildDataExport(state, AT, '1.0.0');

test('an export holds what is the user’s, and nothing of the phone', () => {
  expect(exported.data).toEqual({
    receipts: state.receipts,
    homeCurrency: 'EUR',
    billingIdentity: null,
    deletedRecords: { trips: [] },
  });
  // Stamps alone say nothing.
  expect(exported.passthrough).toBeUndefined();
});

describe('of an export', () => {
  // Version 3 with format 2 is readable because it declares that readers of format 1 suffice, and
  // the unknown field is ignored. Without that declaration format 2 is refused as newer. Version 1
  // passes the gate, being no higher than 3, but fails the envelope, which takes 2 or 3. A null
  // format is not the same as an absent one, so it doesn't count as the first version.
  it.each([
    [{}, 2],
    [{ version: 3, formatVersion: 2, minReaderVersion: 1, futureField: true }, 3],
    [{ version: 4 }, 'newer_format'],
    [{ minReaderVersion: 2 }, 'newer_format'],
    [{ formatVersion: 2, minReaderVersion: undefined }, 'newer_format'],
    [{ version: 1 }, 'damaged'],
    [{ version: '2' }, 'damaged'],
    [{ data: [] }, 'damaged'],
    [{ format: null }, 'not_an_export'],
  ])('that differs in %j, the reader says %s', (difference, verdict) => {
    const read = readDataExport({ ...exported, ...difference });
    expect(read.ok ? read.version : read.error).toBe(verdict);
  });

  it('the first version is read, which had no envelope', () => {
    // With no format and a string as exportedAt, the bare state counts as version 1. It passes the
    // same key filter as a new export, so session, drives and the unknown "more" drop out and the
    // result equals exported.data.
    const read = readDataExport({ ...state, exportedAt: AT, more: 1 });
    expect(read).toMatchObject({ ok: true, version: 1, issues: [] });
    expect(read.ok && read.state).toEqual(exported.data);
  });

  it('one unreadable receipt costs no other, and is kept once', () => {
    // The bad receipt stands second, hence index 1 below. The unreadable themePreference beside it
    // must add no entry to the quarantine: toMatchObject also compares the length of an array.
    const receipts = [...state.receipts, { id: 'bad' }];
    const file = { ...exported, data: { ...exported.data, receipts, themePreference: 5 } };
    const read = readDataImport(file, AT);
    if (!read.ok) throw new Error(read.error);
    const { quarantined, summary } = planDataImport({ quarantinedRecords: [] }, read);
    expect(summary.totals.added).toBe(1);
    expect(quarantined).toMatchObject([{ key: 'import:receipts', index: 1, value: { id: 'bad' } }]);
    // Importing the same file again, with the first quarantine already in the store, must yield no
    // second copy.
    const again = planDataImport({ quarantinedRecords: quarantined }, read);
    expect(again.quarantined).toEqual([]);
  });
});

describe('a file that was made to harm', () => {
  // nested(0) is an empty object and each level wraps it once more, so nested(60) and nested(61)
  // stand on either side of the depth limit.
  const nested = (levels: number): unknown => (levels === 0 ? {} : { a: nested(levels - 1) });
  const million = Array.from({ length: 1_000_000 }, () => ({}));
  const many = (length: number) => Array.from({ length }, () => ({ id: 'bad' }));
  const withData = (data: object) => ({ ...exported, data: { ...exported.data, ...data } });

  // A number is the count of issues in a file that is still read, a string the refusal. So 1,000
  // unreadable receipts are reported one by one, while 1,001 condemn the whole file. The value
  // with 60 levels is read but is no receipt, hence its one issue. Each case has 2,000 ms.
  it.each([
    ['a value nested too deep', withData({ receipts: [nested(61)] }), 'damaged'],
    ['one that is just not', withData({ receipts: [nested(60)] }), 1],
    ['1,000 unreadable values', withData({ receipts: many(1000) }), 1000],
    ['one more', withData({ receipts: many(1001) }), 'damaged'],
    ['a million', withData({ receipts: million }), 'damaged'],
    [
      'a million in one value',
      withData({ receipts: [receiptOf({ id: 'r', history: million as [] })] }),
      'damaged',
    ],
    ['a million in a setting', withData({ consumedDraftIds: million }), 'damaged'],
    ['a million deletions', withData({ deletedRecords: { trips: million } }), 'damaged'],
    [
      'a million that are carried along',
      { ...exported, passthrough: { keys: {}, stamps: {}, records: { receipts: million } } },
      'damaged',
    ],
  ])(
    'holds up nobody by %s',
    (_, file, verdict) => {
      const read = readDataImport(file, AT);
      expect(read.ok ? read.issues.length : read.error).toBe(verdict);
    },
    2000,
  );
});

test('one receipt in thousands of versions of the same moment holds up nobody either', () => {
  // With every stamp equal, no version is newer than another, and the differing merchants keep
  // them from being duplicates. So one is added and the other 4,999 are kept beside it: 5,000 in
  // all.
  const stamp = { createdAt: AT, updatedAt: AT, userEditedAt: AT };
  const receipts = Array.from({ length: 5000 }, (_, i) =>
    receiptOf({ id: 'r', merchant: `Shop ${i}`, ...stamp }),
  );
  const read = readDataImport({ ...exported, data: { receipts } }, AT);
  if (!read.ok) throw new Error(read.error);
  const { summary } = planDataImport({ quarantinedRecords: [] }, read);
  expect(summary.totals).toMatchObject({ added: 1, keptBoth: 4999 });
}, 20_000);

describe('nor does a file with thousands of', () => {
  const thousands = <Made>(make: (i: number) => Made) =>
    Array.from({ length: 20_000 }, (_, i) => make(i));
  const shift = shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:00');
  const typed = { ...shift, id: 'typed', source: 'manual' };
  // Different ids with the same source and externalId, so all of them claim to be one calendar
  // event.
  const sameEvent = (id: string) => ({ ...shift, id, source: 'google', externalId: 'e' });
  const deposit = (i: number, invoiceId: string, userEditedAt: string) => ({
    id: `d${i}`,
    date: '2026-03-02',
    amountCents: 1,
    description: 'Pay',
    importedAt: AT,
    matchedAt: AT,
    userEditedAt,
    applications: [{ assignmentId: 'a', invoiceId, amountCents: 1 }],
  });
  const invoices = thousands((i) => ({
    id: `i${i}`,
    reference: '',
    amountCents: 1,
    sentOn: '2026-03-02',
    dueOn: '2026-03-02',
  }));

  // The optional third element goes into the passthrough records, so the same collection arrives
  // by two ways. In the last case deposit d0 pays invoice i0 in the data and, edited a day later,
  // i1 in the passthrough. The last deposit, d19999, then points at i20000, which the assignment
  // doesn't have.
  it.each<[string, object, object?]>([
    [
      'shares of one receipt in one shift',
      {
        receipts: [receiptOf({ id: 'r' })],
        shifts: [shift],
        allocations: thousands((i) =>
          allocationOf({ id: `share ${i}`, receiptId: 'r', shiftId: 's' }),
        ),
      },
    ],
    [
      'places and hospitals',
      {
        hospitals: thousands((i) => ({ ...hospitalOf(`h${i}`), name: `Lakeshore ${i}` })),
        shifts: thousands((i) => ({ ...typed, id: `s${i}`, location: `Lakeshore ${i}` })),
      },
    ],
    ['ids for one shift', { shifts: [{ ...typed, otherIds: thousands((i) => `s${i}`) }] }],
    [
      'shifts of one event',
      { shifts: thousands((i) => sameEvent(`s${i}`)) },
      { shifts: thousands((i) => sameEvent(`t${i}`)) },
    ],
    [
      'deposits for other invoices than they were for',
      {
        deposits: thousands((i) => deposit(i, `i${i}`, AT)),
        assignments: [{ ...assignmentOf('a'), invoices }],
      },
      { deposits: thousands((i) => deposit(i, `i${i + 1}`, '2026-03-03T16:00:00.000Z')) },
    ],
  ])(
    '%s',
    (_what, data, records) => {
      const passthrough = records && { keys: {}, stamps: {}, records };
      const read = readDataImport({ ...exported, data, passthrough }, AT);
      if (!read.ok) throw new Error(read.error);
      const own = { shifts: [{ ...typed, id: 'own', title: 'Nights' }], quarantinedRecords: [] };
      // Shows merely that the plan was completed and took something in. What matters here is the
      // limit of 30 seconds.
      expect(planDataImport(own, read).summary.totals.added).toBeGreaterThan(0);
    },
    30_000,
  );
});

describe('what tells payers where to send the money', () => {
  const own = { name: 'Dr. Roe', paymentInstructions: 'Account 1' };
  const other = { name: 'Dr. Roe', paymentInstructions: 'Account 2' };
  const reminder = { subject: 'Pay', body: 'To account 2.' };
  const LATE = '2099-01-01T00:00:00.000Z';
  const stamped = (at: string) => ({
    settingStamps: { billingIdentity: at, reminderTemplate: at },
  });
  // Stamped far later than anything in the store, so a merge that let the newest win would take
  // both settings. The cases below show that the user's own stay.
  const theirs = { billingIdentity: other, reminderTemplate: reminder, ...stamped(LATE) };
  const both = ['billingIdentity', 'reminderTemplate'];
  const payer = (name: string, billingEmail: string, at: string, nextInvoiceNumber = 1) => ({
    payer: name,
    billingEmail,
    invoicePrefix: 'INV-',
    nextInvoiceNumber,
    userEditedAt: at,
  });

  // The last column names just the lists that aren't empty. In the first case the store's reminder
  // is the unstamped default, so the file's may come; in the second it has a stamp and is kept. A
  // null in the file doesn't clear the user's own identity.
  it.each([
    [
      'stays',
      { billingIdentity: own },
      theirs,
      own,
      { kept: ['billingIdentity'], arriving: ['reminderTemplate'] },
    ],
    ['stays, stamped', { billingIdentity: own, ...stamped(AT) }, theirs, own, { kept: both }],
    ['comes where there is none', {}, theirs, other, { arriving: both }],
    ['is the same', { billingIdentity: own }, { billingIdentity: own }, own, {}],
    ['is missing in the file', { billingIdentity: own }, { billingIdentity: null }, own, {}],
  ])('%s', (_case, current, data, billingIdentity, told) => {
    const store = {
      billingIdentity: null,
      reminderTemplate: DEFAULT_REMINDER_TEMPLATE,
      quarantinedRecords: [],
      ...current,
    };
    const read = readDataImport({ ...exported, data }, AT);
    if (!read.ok) throw new Error(read.error);
    const { arriving, kept, summary } = planDataImport(store, read);
    expect({ arriving, kept }).toMatchObject({ arriving: [], kept: [], ...told });
    expect(summary.settings).toEqual(arriving);
    // Merges the same reading into the same store, so that the plan shown to the user and the
    // actual result can't drift apart.
    expect(mergeDataImport(store, read).state).toMatchObject({ billingIdentity });
  });

  const ours = payer('Lakeshore', 'pay@lakeshore.example', AT, 3);
  const plan = (data: object, payerProfiles: object[] = [ours]) => {
    const store = { payerProfiles, quarantinedRecords: [] };
    const read = readDataImport({ ...exported, data }, AT);
    if (!read.ok) throw new Error(read.error);
    const { arriving, kept } = planDataImport(store, read);
    return { arriving, kept, payers: mergeDataImport(store, read).state.payerProfiles };
  };

  it('includes the address of each payer who is here, but for the next invoice number', () => {
    // "LAKESHORE " is the same payer as "Lakeshore" despite its case and the space. Of the file's
    // later profile only the invoice number is taken, 3 becoming 7; the address stays and the
    // payer is told as kept.
    const redirected = { payerProfiles: [payer('LAKESHORE ', 'thief@example.org', LATE, 7)] };
    const payers = [{ ...ours, nextInvoiceNumber: 7 }];
    expect(plan(redirected)).toEqual({ arriving: [], kept: ['payerProfiles'], payers });
    expect(plan({ payerProfiles: [ours] })).toEqual({ arriving: [], kept: [], payers: [ours] });
    // A deletion in the file, though dated later, doesn't remove a payer who is here, and isn't
    // reported.
    const deleted = { deletedRecords: { payerProfiles: [{ ...ours, deletedAt: LATE }] } };
    expect(plan(deleted)).toEqual({ arriving: [], kept: [], payers: [ours] });
  });

  it('asks for a look at the addresses of new payers', () => {
    const theirs = payer('Harbour', 'pay@harbour.example', AT);
    const payers = [ours, theirs];
    const told = { arriving: ['payerProfiles'], kept: [] };
    expect(plan({ payerProfiles: [theirs] })).toEqual({ ...told, payers });
    expect(plan({ payerProfiles: payers }, [])).toEqual({ ...told, payers });
    // Without a billing address there is nothing to look at, so the new payer isn't announced.
    const unknown = { ...theirs, billingEmail: '' };
    expect(plan({ payerProfiles: [unknown] }).arriving).toEqual([]);
  });

  it('doesn’t come later either, as something that only a newer version can read', () => {
    // netDays as a word makes the profile unreadable here, as 5 does the identity. Other
    // unreadable things are carried along for a newer version, but these two must be dropped, or
    // they could take effect then without being asked about.
    const records = { payerProfiles: [{ ...ours, netDays: 'later' }], trips: [5] };
    const passthrough = { keys: { billingIdentity: 5, later: 5 }, stamps: {}, records };
    const read = readDataImport({ ...exported, passthrough }, AT);
    expect(read.ok && read.passthrough.keys).toEqual({ later: 5 });
    expect(read.ok && read.passthrough.records).toEqual({ trips: [5] });
  });
});

// Escapes are decoded before the folders are cut off, and outer spaces go. "100%.json" holds no
// valid escape and must come through unchanged. A bare document id or an extension alone tells the
// user nothing, so a general label replaces it.
test.each([
  ['velno-export-2026-03-02.zip', 'velno-export-2026-03-02.zip'],
  ['primary%3ADownload%2Fvelno%20export.json', 'velno export.json'],
  ['raw:C:\\Users\\me\\a.zip ', 'a.zip'],
  ['msf:1000012345', 'Selected file'],
  ['100%.json', '100%.json'],
  ['.json', 'Selected file'],
  [undefined, 'Selected file'],
])('a file that the phone calls %s is shown as %s', (name, shown) => {
  expect(importFileDisplayName(name)).toBe(shown);
});
