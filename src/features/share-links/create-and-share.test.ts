import { beforeEach, expect, test, vi } from 'vitest';
import { yearPeriod } from '@/domain/dates/periods';
import { accessibility } from '@/platform/accessibility';
import { shareSheet } from '@/platform/share-sheet';
import { NOW, startFresh, state } from '@/store/test-store';
import { answerDialog, showDialog, useDialogSlot } from '@/ui/feedback/dialog';
import { useToastSlot } from '@/ui/feedback/toast';
import { allEntriesSaved } from '@/ui/forms/unsaved-entries';
import { createStandInServer } from '../../../tests/stand-in-server';
import { createAndShare } from './create-and-share';

startFresh();

const CHOICE = { period: yearPeriod(2026), includePersonal: false, ttlDays: 30 };
const share = vi.spyOn(shareSheet, 'shareText');
let server = createStandInServer();

beforeEach(() => {
  // The stub takes the fetch of this new server, so a route broken in one test can't stay broken
  // in the next.
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  share.mockReset();
  vi.spyOn(accessibility, 'announce').mockReturnValue();
  useDialogSlot.setState({ dialog: null });
  state().setSession({ userId: 'u', email: '', provider: 'local', signedInAt: NOW });
});

const title = () => useDialogSlot.getState().dialog?.title;
const message = () => useDialogSlot.getState().dialog?.message;
const isReady = () => vi.waitFor(() => expect(title()).toBe('Secure link ready'));

function press(text: string): void {
  const { dialog } = useDialogSlot.getState();
  if (dialog) {
    answerDialog(
      dialog,
      dialog.buttons.find((button) => button.text === text),
    );
  }
}

test('the only copy of a link stays until it was shared or given up', async () => {
  let isFree = false;
  share.mockRejectedValue(new Error('Not allowed without a press'));
  await createAndShare(CHOICE);
  // Not awaited, since the dialog holds the entries until it closes and waiting here would never
  // end. The flag records when they are let go.
  void allEntriesSaved().then(() => (isFree = true));
  await isReady();
  showDialog('Connection lost');
  expect(title()).toBe('Secure link ready');
  expect(message()).toMatch(/^The link hasn't been sent yet\. .* 2026 accountant package until/);

  press('Share link');
  await vi.waitFor(() => expect(title()).toBe('Connection lost'));
  press('OK');
  await isReady();
  expect(isFree).toBe(false);
  expect(message()).toMatch(/^The link hasn't been sent yet\./);

  share.mockResolvedValue('copied');
  press('Share link');
  await vi.waitFor(() => expect(useToastSlot.getState().toast?.message).toBe('Link copied'));
  await vi.waitFor(() => expect(isFree).toBe(true));
  expect(title()).toBeUndefined();
  // Three tries were made by now. One distinct address among them shows that a retry sends the
  // same link instead of making another.
  expect(new Set(share.mock.calls.map(([url]) => url)).size).toBe(1);
});

test('who signs out during the upload shares nothing any more', async () => {
  server.breakRoute('POST /v1/share', 'waits');
  const sharing = createAndShare(CHOICE);
  // The session must end while the request is under way, after createAndShare has taken its
  // sessionTest.
  await vi.waitUntil(() => server.calls.includes('POST /v1/share'));
  state().setSession(null);
  server.mendRoutes();
  await sharing;
  expect(share).not.toHaveBeenCalled();
  expect(title()).toBeUndefined();
});
