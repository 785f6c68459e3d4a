/*
 * Checks the order in which an uncaught error is dealt with: the store is saved first, and only
 * then does the handler that was there before get its turn.
 */
import { expect, it, vi } from 'vitest';
import { uncaughtErrors } from '@/platform/uncaught-errors';
import type { UncaughtErrorHandler } from '@/platform/uncaught-errors.types';
import { encryptedFileStorage } from '@/store/sealed-file/encrypted-file-storage';
import { startFresh, state } from '@/store/test-store';
import { saveBeforeCrash } from './save-before-crash';

startFresh();

it('lets an error end the app only once the last change is saved', async () => {
  let handler: UncaughtErrorHandler = () => {};
  const endApp = vi.fn();
  vi.spyOn(uncaughtErrors, 'replaceHandler').mockImplementation((next) => {
    // Makes endApp the previous handler, so a call of it marks the moment at which the app would
    // end.
    handler = next(endApp);
  });
  saveBeforeCrash();

  state().saveHospital({ name: 'Alder' });
  handler(new Error('After the save'), true);
  // The save is still under way when the handler returns, so endApp must not have run yet.
  expect(endApp).not.toHaveBeenCalled();
  await vi.waitFor(() => expect(endApp).toHaveBeenCalled());
  expect(await encryptedFileStorage.getItem('velno-state')).toContain('Alder');
});
