import {
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
  type ImagePickerOptions,
} from 'expo-image-picker';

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
    return assets?.[0]?.uri ?? null;
  },
};
