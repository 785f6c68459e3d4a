/*
 * Ends and restarts the app in the middle of a reading, to check which readings count against a
 * photo. A restart goes on from what was last saved, so what matters is the `unfinishedReadings`
 * in that save. A reading that gets past the device clears it before the photo is sent; one that
 * hangs on the device leaves it raised, and at 2 the photo is given up.
 */
import { expect, test, vi } from 'vitest';
import { userFields } from '@/domain/receipts/reading/field-review';
import { BackupPhone } from '../../../tests/phones-with-backup';
import { createStandInServer } from '../../../tests/stand-in-server';

const OCR = 'POST /v1/ocr';
const server = createStandInServer();
const ocrCalls = () => server.calls.filter((call) => call === OCR).length;

/** The app as it starts anew, with what it has saved. The device finds no text on any photo. */
async function started(before?: BackupPhone) {
  const phone = await (before ? before.restart(server) : BackupPhone.start(server));
  const { textRecognition } = await import('@/platform/text-recognition');
  const device = vi.spyOn(textRecognition, 'read').mockResolvedValue([]);
  return { phone, device, ...(await import('./waiting-photos')) };
}

async function photographed() {
  const app = await started();
  app.phone.state.setAiConsent(true);
  const { files } = app.phone.app;
  const picked = `${files.cacheDirectory}picked.jpg`;
  await files.writeBytes(picked, Uint8Array.of(1));
  const draft = await app.keepPhoto(picked);
  return { ...app, draft };
}

test('a photo waits however often the app is ended while the server doesn’t answer', async () => {
  server.state.reading = { text: 'SHELL OIL\nTOTAL 44.02', fields: userFields() };
  server.breakRoute(OCR, 'waits');
  const { draft, draftFromPhotoOrQueue, phone: first } = await photographed();
  void draftFromPhotoOrQueue(draft);
  await vi.waitUntil(() => ocrCalls() === 1);
  let phone = first;
  for (let starts = 1; starts <= 3; starts += 1) {
    const app = await started(phone);
    phone = app.phone;
    void app.processOcrQueue();
    // The request goes out only after the count was cleared and saved, so each start begins at 0
    // again and three restarts don't reach the limit of 2.
    await vi.waitUntil(() => ocrCalls() === 1 + starts);
  }
  const last = await started(phone);
  server.mendRoutes();
  expect(await last.processOcrQueue()).toBe(1);
  expect(last.phone.state.drafts).toMatchObject([{ fields: { amountCents: { value: 4402 } } }]);
});

test('a photo that may end the app itself is left to the user', async () => {
  const { draft, draftFromPhotoOrQueue, device, phone } = await photographed();
  device.mockReturnValue(new Promise(() => undefined));
  void draftFromPhotoOrQueue(draft);
  await phone.app.saveNow();
  const second = await started(phone);
  second.device.mockReturnValue(new Promise(() => undefined));
  void second.processOcrQueue();
  // The count is saved before the device is asked: keepPhoto stored 1, this start makes it 2, and
  // the third gives up at 2 without a reading.
  await vi.waitUntil(() => second.device.mock.calls.length === 1);
  const third = await started(second.phone);
  expect(await third.processOcrQueue()).toBe(0);
  expect(third.device).not.toHaveBeenCalled();
  expect(third.phone.state.drafts).toMatchObject([{ pendingOcr: false }]);
});
