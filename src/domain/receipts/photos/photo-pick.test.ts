/*
 * Checks the two steps from a picker's error to the words the user sees. An unknown error is first
 * sorted into a failure by its text, and the failure and the source then choose the notice.
 */
import { expect, test } from 'vitest';
import { photoPickFailureFromError, photoPickNotice } from './photo-pick';

// A code of 42 is no string and is dropped, so only "Camera busy" is searched. Where a text names
// both a missing camera and a permission, the camera test comes first, but only for the camera.
test.each([
  ['No camera on this device', 'camera_unavailable', 'picker_failed'],
  [{ code: 'ERR_MISSING_ACTIVITY' }, 'camera_unavailable', 'picker_failed'],
  [{ code: 42, message: 'Camera busy' }, 'picker_failed', 'picker_failed'],
  [new Error('Missing Permission'), 'permission_denied', 'permission_denied'],
  [{ code: 'E_PERMISSION', message: 'no camera' }, 'camera_unavailable', 'permission_denied'],
  [null, 'picker_failed', 'picker_failed'],
  [7, 'picker_failed', 'picker_failed'],
])('%j means %s from the camera and %s from the library', (error, camera, library) => {
  expect(photoPickFailureFromError('camera', error)).toBe(camera);
  expect(photoPickFailureFromError('library', error)).toBe(library);
});

test('a failed camera offers the library, a cancelled pick says nothing', () => {
  expect(photoPickNotice('camera', 'cancelled')).toBeNull();
  expect(photoPickNotice('camera', 'permission_denied')).toEqual({
    title: 'Camera access is off',
    body: 'Allow camera access for Velno in Settings, or choose a photo from your library.',
    offerLibrary: true,
  });
  expect(photoPickNotice('library', 'picker_failed')).toEqual({
    title: "Couldn't open your photos",
    body: 'Try again in a moment.',
    offerLibrary: false,
  });
});
