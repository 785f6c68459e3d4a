// The user's photos, sealed on the phone with the key of the store.
export {
  deleteAllPhotos,
  deletePhotoAndOriginal,
  deleteUnreferencedPhotos,
  holdPhotoCleanup,
} from './photo-cleanup';
export { photoExistsAt, photoUriForKey } from './photo-files';
export { pickPhoto } from './pick-photo';
export {
  clearDecryptedPhotos,
  hasPhotoKey,
  readPhotoBase64,
  readPhotoBytes,
  readPhotoBytesByKey,
  viewablePhotoUri,
  withDecryptedPhoto,
} from './read-photo';
export { securePhotosAtRest } from './seal-plain-photos';
export {
  persistPhoto,
  photoAt,
  preserveOriginalPhoto,
  restorePhoto,
  storePickedPhoto,
  type PhotoPair,
} from './store-photo';
