import {
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
  type ImagePickerOptions,
} from 'expo-image-picker';
import { files } from './files';
import { withoutPhotoMetadata } from './photo-metadata';
import type { PhotoPicker } from './photo-picker.types';

const OPTIONS: ImagePickerOptions = { mediaTypes: ['images'], quality: 0.6, exif: false };

export const photoPicker: PhotoPicker = {
  async allowed(source) {
    const request =
      source === 'camera' ? requestCameraPermissionsAsync : requestMediaLibraryPermissionsAsync;
    return (await request()).granted;
  },

  async pick(source) {
    const launch = source === 'camera' ? launchCameraAsync : launchImageLibraryAsync;
    const { assets } = await launch(OPTIONS);
    const uri = assets?.[0]?.uri;
    if (!uri) return null;
    // `exif: false` only keeps the metadata out of the answer. The file still has it, and goes on to
    // whoever is sent the receipt.
    await files.writeBytes(uri, withoutPhotoMetadata(await files.readBytes(uri)));
    return uri;
  },
};
