import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import {
  getPendingResultAsync,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  type ImagePickerAsset,
  type ImagePickerOptions,
} from 'expo-image-picker';
import { files } from './files';
import { isJpeg, withoutPhotoMetadata } from './photo-metadata';
import type { PhotoPicker } from './photo-picker.types';

const QUALITY = 0.6;
const OPTIONS: ImagePickerOptions = { mediaTypes: ['images'], quality: QUALITY, exif: false };

async function ready(assets: readonly ImagePickerAsset[] | null): Promise<string | null> {
  const uri = assets?.[0]?.uri;
  if (!uri) return null;
  const photo = await files.readBytes(uri);
  if (!isJpeg(photo)) return asJpeg(uri);
  // `exif: false` only keeps the metadata out of the answer. The file still has it, and goes on to
  // whoever is sent the receipt.
  await files.writeBytes(uri, withoutPhotoMetadata(photo));
  return uri;
}

/** A screenshot comes as the PNG that it is. */
async function asJpeg(uri: string): Promise<string> {
  const image = await ImageManipulator.manipulate(uri).renderAsync();
  const saved = await image.saveAsync({ compress: QUALITY, format: SaveFormat.JPEG });
  if (uri.startsWith(files.cacheDirectory)) await files.remove(uri);
  return saved.uri;
}

export const photoPicker: PhotoPicker = {
  async allowed(source) {
    // The system's own picker shows the library and hands over the chosen photo alone. For that the
    // app needs no right to the others.
    return source === 'library' || (await requestCameraPermissionsAsync()).granted;
  },

  async pick(source) {
    const launch = source === 'camera' ? launchCameraAsync : launchImageLibraryAsync;
    return ready((await launch(OPTIONS)).assets);
  },

  async leftBehind() {
    const pending = await getPendingResultAsync();
    return pending && 'assets' in pending ? ready(pending.assets) : null;
  },
};
