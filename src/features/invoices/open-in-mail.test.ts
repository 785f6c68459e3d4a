/*
 * Follows an invoice email from `openInvoiceEmail` to the contact log, with the platform replaced
 * by mocks. Some sends open a `mailto:` address and wait for the user to come back; others hand a
 * PDF to the mail composer. The `go` helper plays the user's switching between apps, and fake
 * timers play the time that passes. Each test checks which way was taken, what the call resolved
 * to and what was logged.
 */
import { composeAsync, isAvailableAsync } from 'expo-mail-composer';
import { Linking, Platform } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { invoiceOf } from '@/domain/billing/test-records';
import { assignmentOf } from '@/domain/shifts/test-records';
import { accessibility } from '@/platform/accessibility';
import { appActivity } from '@/platform/app-activity';
import type { AppActivityState } from '@/platform/app-activity.types';
import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
import { useStore } from '@/store/store';
import { useToastSlot } from '@/ui/feedback/toast';
import { openInvoiceEmail } from './send-invoice';

// What a phone opens, and when it goes on.
vi.mock('@/platform/mail-app', () => vi.importActual('../../platform/mail-app.ts'));
vi.mock('@/platform/pdf-printer', () => ({ pdfPrinter: { writesFiles: true, print: vi.fn() } }));
// Neither function has a result yet; `beforeEach` makes the composer available, and the attachment
// test supplies its own `composeAsync`.
vi.mock('expo-mail-composer', () => ({ composeAsync: vi.fn(), isAvailableAsync: vi.fn() }));
vi.mock('react-native', () => ({ Linking: { openURL: vi.fn() }, Platform: { Version: 0 } }));

const openURL = vi.mocked(Linking.openURL);
const compose = vi.mocked(composeAsync);
/**
 * The kinds of the logged contacts, read from the real store, so the tests see what the app would
 * keep.
 */
const logged = () => useStore.getState().invoiceContacts.map(({ kind }) => kind);
const toastAction = () => useToastSlot.getState().toast?.action?.label;

/** The user goes to another app, or comes back. */
let go: (state: AppActivityState) => void;

beforeEach(() => {
  // Faking just these two leaves promises and dates real, so the async steps still run while the
  // test decides how long a wait takes.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const listeners = new Set<(state: AppActivityState) => void>();
  let current: AppActivityState = 'active';
  // The state changes before the listeners hear of it, so one that asks for the current state gets
  // the new one.
  go = (state) => {
    current = state;
    for (const listener of listeners) listener(state);
  };
  vi.spyOn(appActivity, 'current').mockImplementation(() => current);
  // Returns the unsubscribe function, as the real one's callers expect, so a finished send stops
  // listening.
  vi.spyOn(appActivity, 'subscribe').mockImplementation((listener) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  });
  vi.spyOn(accessibility, 'announce').mockReturnValue();
  // Writes a known text where the PDF should go, which lets a test read the attachment back.
  vi.mocked(pdfPrinter.print).mockImplementation((_, uri) => files.writeText(uri, 'PDF'));
  vi.mocked(isAvailableAsync).mockResolvedValue(true);
  // The reset clears the calls that `toHaveBeenCalledOnce` counts, and also a rejection that an
  // earlier test set up.
  openURL.mockReset().mockResolvedValue(undefined);
  compose.mockReset();
  useToastSlot.setState({ toast: null });
  useStore.setState({
    assignments: [assignmentOf('block', { invoices: [invoiceOf('i')] })],
    payerProfiles: [],
    invoiceContacts: [],
  });
});

const send = (kind: 'invoice' | 'reminder') =>
  openInvoiceEmail({
    assignmentId: 'block',
    invoiceId: 'i',
    kind,
    email: { to: 'ap@harbor.example', subject: 'Invoice {number}', body: 'Hello' },
  });

test.each([
  { android: 33, kind: 'invoice' },
  { android: 33, kind: 'reminder' },
  { android: 36, kind: 'reminder' },
] as const)(
  'API level $android: $kind without its PDF, logged when the user is back',
  async (row) => {
    // Has to be set before sending starts, and stays on the shared mock until another test assigns
    // a version.
    Object.assign(Platform, { Version: row.android });
    // Not awaited yet: the promise settles after the user's return, which is simulated further
    // down.
    const sending = send(row.kind);
    await vi.waitFor(() => expect(openURL).toHaveBeenCalledOnce());
    // The `@` is encoded, and `{number}` is already filled in with the invoice's number. The
    // pattern stops there, so the body isn't checked.
    expect(openURL.mock.lastCall?.[0]).toMatch(
      /^mailto:ap%40harbor\.example\?subject=Invoice%20INV-0001/,
    );
    expect(compose).not.toHaveBeenCalled();

    go('background');
    // A full minute in the other app logs nothing: it is the return that counts, not the time.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(logged()).toEqual([]);
    go('active');
    expect(await sending).toBe(true);
    expect(logged()).toEqual([row.kind]);
    expect(toastAction()).toBe('Undo');
  },
);

test('other versions attach the PDF of an invoice', async () => {
  Object.assign(Platform, { Version: 34 });
  let attached: string | undefined;
  // Reads the file while the composer is open, so the check doesn't rely on the file outlasting
  // the send.
  compose.mockImplementation(async ({ attachments: [file = ''] = [] }) => {
    attached = await files.readText(file);
    return { status: 'sent' } as never;
  });
  expect(await send('invoice')).toBe(true);
  expect(attached).toBe('PDF');
  expect(openURL).not.toHaveBeenCalled();
  expect(logged()).toEqual(['invoice']);
});

test('on a split screen, where the app is never left, it goes on by itself', async () => {
  const sending = send('reminder');
  await vi.waitFor(() => expect(openURL).toHaveBeenCalledOnce());
  // `go` is never called, so the app stays active throughout; two seconds are enough for the send
  // to finish without a return.
  await vi.advanceTimersByTimeAsync(2000);
  expect(await sending).toBe(true);
  expect(logged()).toEqual(['reminder']);
});

test('nothing is logged when no app takes the address', async () => {
  openURL.mockRejectedValue(new Error('No Activity found to handle Intent'));
  // The rejection is turned into false and doesn't reach the caller as an error, and a failed send
  // leaves no contact behind.
  expect(await send('reminder')).toBe(false);
  expect(logged()).toEqual([]);
});
