import {
  photoPickFailureFromError,
  type PhotoPickFailure,
  type PhotoSource,
} from '@/domain/receipts/photos/photo-pick';
import { err, ok, type Result } from '@/domain/values/result';
import { photoPicker } from '@/platform/photo-picker';
import { reportHandled } from '../error-reports/reporter';
import { appInFront } from '../in-front';
import { isPhoneFull } from './store-photo';

/** Gives the address of the picked image, to be stored with `persistPhoto`. */
export async function pickPhoto(source: PhotoSource): Promise<Result<string, PhotoPickFailure>> {
  try {
    if (!(await photoPicker.allowed(source))) return err('permission_denied');
    // The system's question covers the app, which may lock it: no camera opens over that.
    await appInFront();
    const uri = await photoPicker.pick(source);
    return uri === null ? err('cancelled') : ok(uri);
  } catch (error) {
    reportHandled(error, { area: 'photos', level: 'warning', detail: { operation: 'pick' } });
    return err((await isPhoneFull()) ? 'phone_full' : photoPickFailureFromError(source, error));
  }
}
