/*
 * Walks the app through what its user does on a simulated phone, from the first steps to the lock
 * and the deletion of all data. A test fills the storage of a new phone, starts the app, and then
 * finds its way by the texts and labels on the screen. The sample data are made once when the
 * tests load and are shared, so a test that needs other data spreads them into a new object. What
 * goes wrong unseen is gathered as faults, which fail the test at its end.
 */
import { readdirSync } from 'node:fs';
import { basename } from 'node:path';
import { expect, test } from '@playwright/test';
import { strFromU8, unzipSync } from 'fflate';
import { physician } from '../physician';
import { Phone, TODAY } from './phone';

let phone: Phone;

test.beforeEach(() => {
  phone = new Phone();
});

test.afterEach(async () => {
  // Ends the app and removes its folder first, so that nothing is left behind when the check of
  // the faults fails. The list itself outlasts both.
  await phone.throwAway();
  expect(phone.faults).toEqual([]);
});

test('a new user walks the first steps, and the app knows them when it starts again', async () => {
  await phone.start();
  // The app tells that it has started. If it didn't, it would be silent about failures too.
  await expect.poll(phone.reportCount).toBeGreaterThan(0);
  await phone.press('Continue without an account');
  await phone.shows('Get paid back for every shift');
  await phone.press('Get started');
  await phone.shows('Help us spot your shifts');
  await phone.type('Hospitals you work at', 'Lakeshore General');
  await phone.press('Continue');
  await phone.shows('Start with your calendar');
  await phone.press('Skip setup');
  await phone.shows('Today');
  // Polled, because this reads the saved file, which may be written later than the screen is
  // drawn.
  await expect.poll(() => phone.stored().onboarded).toBe(true);
  expect(JSON.stringify(phone.stored())).toContain('Lakeshore General');

  // Kills the running app and starts it on the same storage, so Today can only come from what was
  // saved.
  await phone.start();
  await phone.shows('Today');
});

const state = physician(TODAY, 6);
/**
 * The last assignment with a list of invoices. The paths and queries of the invoice screens are
 * built from it, so the sample data must hold at least one.
 */
const billed = state.assignments.findLast(({ invoices }) => invoices)!;

/** Starts the app on a phone that has these data. */
async function openToday(stored: object = state): Promise<void> {
  phone.store(stored);
  await phone.start();
  await phone.shows('Today');
}

/** Whose id stands in the paths of a folder. */
const RECORDS: Readonly<Record<string, readonly { readonly id: string }[]>> = {
  shift: state.shifts,
  assignment: state.assignments,
  closeout: state.assignments,
  invoice: billed.invoices ?? [],
  receipt: state.receipts,
  match: state.receipts,
  deposit: state.deposits,
  timesheet: state.timesheets,
  timesheets: state.assignments,
  cme: state.cmeActivities,
  credential: state.credentials,
  offer: state.offers,
  trip: state.trips,
  'share-link': [{ id: 'a'.repeat(32) }],
};

/** What else a path needs to show more than that nothing was found. */
const QUERIES: Readonly<Record<string, string>> = {
  '/invoice/[id]': `assignmentId=${billed.id}`,
  '/invoice/send': `assignmentId=${billed.id}&invoiceId=${billed.invoices?.[0]?.id}`,
  '/billing/payer': `payer=${billed.pay?.payer}`,
};

/**
 * Turns the route files into paths that can be opened: (tabs)/receipts.tsx becomes /receipts, and
 * (tabs)/index.tsx shrinks to nothing and so becomes /. Names that start with _ or +, such as
 * _layout.tsx, are no screens and are left out.
 */
const paths = readdirSync('src/routes', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.tsx') && !/(^|\/)[_+]/.test(file))
  .map((file) => `/${file.replaceAll('\\', '/').replace(/\.tsx$/, '')}`)
  .map((path) => path.replace('/(tabs)', '').replace(/\/index$/, '') || '/')
  .map((path) => {
    const records = RECORDS[path.split('/')[1] ?? ''] ?? [];
    // The third record from the end, or the first where there are fewer than three: of five
    // records the one at index 2, of two the one at index 0.
    const id = (records.at(-3) ?? records[0])?.id ?? '';
    // Looked up while the path still says [id], as the keys of QUERIES do.
    const query = QUERIES[path] ? `?${encodeURI(QUERIES[path])}` : '';
    return path.replace(/\[\w+\]/, encodeURIComponent(id)) + query;
  });

/** Of no use to a user with an account and a Google calendar: their paths lead elsewhere. */
const CLOSED = ['/auth', '/calendar-debug', '/calendar-feed', '/onboarding', '/sign-in'];

test('every screen opens with the data of a physician', async () => {
  await openToday();
  let before = await phone.text();
  for (const path of paths) {
    await phone.open(path);
    const text = await phone.text();
    expect(text, path).not.toContain('Something went wrong');
    // A link that led nowhere would leave the previous screen standing, and its text with it.
    if (!CLOSED.includes(path)) expect(text, path).not.toBe(before);
    // Checked after each path, so that the failure names the screen; the check after the test
    // could not.
    expect(phone.faults, path).toEqual([]);
    before = text;
  }
});

test('no link from outside costs the user what they have entered', async () => {
  await openToday();
  await phone.open('/trip/new');
  await phone.type('Miles (one way)', '12');
  await phone.shows('12 mi ×');
  // Four links that would lead away from the form, the last with a query of 4 × 40,000 = 160,000
  // characters. The entry has to outlast them one after another.
  for (const path of ['/receipts', '/./receipts', '/', `/shift/x?${'a=b&'.repeat(40_000)}`]) {
    await phone.open(path);
    await phone.shows('12 mi ×');
  }
});

test('what is saved on the way to the background is there when the app starts again', async () => {
  await openToday();
  await phone.open('/shift/new');
  await phone.type('Title', 'Extra shift');
  await phone.press('Add shift');
  await phone.leave();
  // Reads the saved file and not the screen. The id that the app gave the shift is learned from
  // there, too.
  const added = () => phone.stored().shifts.find(({ title }) => title === 'Extra shift');
  await expect.poll(added).toBeDefined();
  const path = `/shift/${encodeURIComponent(added()?.id ?? '')}`;
  await phone.comeBack();
  // Opened twice: here in the app that made the shift, and below in a new one that has only the
  // storage.
  await phone.open(path);
  await phone.shows('Extra shift');

  await phone.start();
  await phone.shows('Today');
  await phone.open(path);
  await phone.shows('Extra shift');
});

test('the tap that starts the app opens its shift, and is not left for the next start', async () => {
  const shift = state.shifts.at(-1)!;
  // Has to come before the tap, which is added to the items file that this writes anew.
  phone.store(state);
  phone.tapNotification('reminder', { url: `/shift/${encodeURIComponent(shift.id)}` });
  await phone.start();
  await phone.shows('Linked receipts count toward this shift');
  // The app has to remove the tap from the storage, or the next start would open the shift again.
  expect(phone.hasTap()).toBe(false);
});

test('the accountant gets an archive with the printed pages and the photos', async () => {
  // Keeps the receipts of the year that is exported, so that the one given the photo is sure to be
  // in the archive.
  const [first, ...receipts] = state.receipts.filter(({ date }) => date.startsWith('2026'));
  const imageUri = 'file:///documents/receipts/slip.jpg';
  phone.storeFile('receipts/slip.jpg', 'photo');
  await openToday({ ...state, receipts: [{ ...first, imageUri }, ...receipts] });
  await phone.open('/accountant-package');
  await phone.press('2026');
  await phone.press('Zip');
  // It is being written for a while.
  await expect(() => {
    // All of this is tried again until it passes: an archive that is half written makes unzipSync
    // throw, which counts as one more failed try.
    const files = [...phone.cachedFiles()];
    const title = '2026 accountant package, made Mar 10, 2026';
    expect(files.map(([path]) => basename(path))).toEqual([`${title}.zip`]);
    const entries = unzipSync(files[0]![1]);
    const names = Object.keys(entries);
    expect(names.slice(0, 2)).toEqual([`${title}.pdf`, 'receipts.csv']);
    // The photo comes last in the archive, and its content shows that the file itself went in.
    expect(strFromU8(entries[names.at(-1)!]!)).toBe('photo');
  }).toPass();
});

test('a secure link is sealed on the phone, and lacks nothing but a connection', async () => {
  await openToday();
  await phone.open('/accountant-package');
  await phone.press('Share a secure link');
  await phone.shows("Couldn't create the link");
  // Every address but that of the error reports is out of reach, so this message shows that the
  // app got as far as the network.
  await phone.shows("You're offline. Connect to the internet and try again.");
});

test('nothing of the user stays on the phone when they delete everything', async () => {
  // Two files that the state doesn't mention, an original photo and a copy set aside. Both have to
  // go as well.
  phone.storeFile('receipts/originals/slip.jpg', 'photo');
  phone.storeFile('velno-state.set-aside-20260305T160700000Z.enc', 'copy');
  await openToday({ ...state, account: null });
  await phone.open('/delete-data');
  // Small letters will do, although the label asks for capitals.
  await phone.type('Type DELETE to confirm', 'delete');
  await phone.press('Delete account and all data');
  await phone.shows('Account and all data deleted');
  // A state file and its key are still there afterwards, but the state in it has no shifts.
  expect(phone.kept()).toEqual({ files: ['velno-state.enc'], items: ['velno.store.key.v1'] });
  expect(phone.stored().shifts).toEqual([]);

  await phone.start();
  await phone.press('Continue without an account');
  await phone.shows('Get paid back for every shift');
});

test('all data leaves the phone as a zip, and is read back from where the user keeps it', async () => {
  const [first, ...receipts] = state.receipts;
  const imageUri = 'file:///documents/receipts/slip.jpg';
  phone.storeFile('receipts/slip.jpg', 'photo');
  await openToday({ ...state, receipts: [{ ...first, imageUri }, ...receipts] });
  await phone.open('/settings');
  await phone.press('Export all data');
  await phone.press('With photos (zip)');
  await phone.shows('Exporting your data…');
  await phone.shows('All records as a file');
  await phone.open('/import-data');
  await phone.press('Choose file');
  await phone.shows('velno-export-2026-03-10.zip');
  // Its photo is here, too.
  await phone.shows('Nothing new');
  await phone.press('Import');
  await phone.shows('The file was merged into this device.');
});

test('the back button asks before it takes what was typed', async () => {
  await openToday();
  await phone.open('/trip/new');
  await phone.type('From', 'Hotel');
  await phone.goBack();
  await phone.shows('Discard changes?');
  // A second press while the question stands takes the question away and leaves the form as it
  // was.
  await phone.goBack();
  await expect.poll(() => phone.text()).not.toContain('Discard changes?');
  expect(await phone.text()).toContain('Business purpose');
  await phone.goBack();
  await phone.press('Discard');
  await expect.poll(() => phone.text()).not.toContain('Business purpose');
});

test('the back button ends a selection before it leaves the tab', async () => {
  await openToday();
  await phone.open('/receipts');
  await phone.press('Select');
  await phone.shows('Tap receipts to select them');
  await phone.goBack();
  await expect.poll(() => phone.text()).not.toContain('Tap receipts to select them');
  // Select can be pressed again only if the first press of the back button did not leave the
  // receipts.
  await phone.press('Select');
  await phone.shows('Tap receipts to select them');
});

test('nobody but the owner gets past the lock, whatever was open', async () => {
  phone.store({ ...state, appLockEnabled: true, appLockTimeout: 'immediately' });
  // Not by openToday, which waits for Today and would fail at the lock.
  await phone.start();
  await phone.shows('Velno is locked');
  expect(await phone.text()).not.toContain('Today');
  await phone.answerPrompt(false);
  // What opens below it hears nothing of the back button, and the app isn't left either.
  await phone.open(`/shift/${encodeURIComponent(state.shifts[0]!.id)}/edit`);
  await phone.goBack();
  // Tries once, where press would go on trying until it failed. False means that a finger reaches
  // nothing of that name.
  expect(await phone.tryToPress('Delete shift')).toBe(false);
  await phone.press('Unlock with Fingerprint');
  await phone.answerPrompt(true);

  // The screen opened under the lock was kept, and can be used once the owner is let in.
  await phone.press('Delete shift');
  await phone.shows('Delete shift?');
  await phone.leave();
  await phone.comeBack();
  await phone.shows('Velno is locked');
  expect(await phone.text()).not.toContain('Delete shift?');
  expect(await phone.tryToPress('Delete')).toBe(false);
  // After a return the prompt comes by itself, without a press on the unlock button.
  await phone.answerPrompt(true);
  await phone.shows('Delete shift?');
  await phone.press('Cancel');

  // The same once more with what Add receipt opens: hidden and out of reach under the lock, and
  // back after it.
  await phone.open('/receipts');
  await phone.press('Add receipt');
  await phone.shows('Scan');
  await phone.leave();
  await phone.comeBack();
  await phone.shows('Velno is locked');
  expect(await phone.text()).not.toContain('Scan');
  expect(await phone.tryToPress('Scan receipt')).toBe(false);
  await phone.answerPrompt(true);
  await phone.shows('Scan');
});
