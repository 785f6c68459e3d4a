import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import {
  getPendingResultAsync,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  type ImagePickerAsset,
  type ImagePickerOptions,
} from 'expo-image-picker';
import { clock } from './clock';
import { files } from './files';
import { isJpeg, withoutPhotoMetadata } from './photo-metadata';
import type { PhotoPicker } from './photo-picker.types';

const QUALITY = 0.6;
const OPTIONS: ImagePickerOptions = { mediaTypes: ['images'], quality: QUALITY, exif: false };

/** Where the picker keeps what a camera writes, and what it hands over. */
const PICKED = `${files.cacheDirectory}ImagePicker/`;

/** In whole seconds, as many phones tell the time of a file. */
const STARTED_AT = Math.floor(clock.now().getTime() / 1000) * 1000;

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

/**
 * Takes another file's place, such as the PNG of a screenshot, or a camera's own photo: that one
 * says by its metadata which side is up, and where it was taken.
 */
async function asJpeg(uri: string): Promise<string> {
  const isCached = uri.startsWith(files.cacheDirectory);
  const image = await ImageManipulator.manipulate(uri)
    .renderAsync()
    .catch(async (error: unknown) => {
      // It would be found, and fail, at every start.
      if (isCached) await files.remove(uri);
      throw error;
    });
  const saved = await image.saveAsync({ compress: QUALITY, format: SaveFormat.JPEG });
  if (!isCached) return saved.uri;
  // Should the app end before the photo is stored, the next start finds it here again.
  await files.move(saved.uri, uri);
  return uri;
}

/** Leaves out what is younger than this start: a camera that is open now writes there. */
async function pickedBefore() {
  const found = [];
  for (const name of await files.list(PICKED)) {
    const uri = PICKED + encodeURIComponent(name);
    const info = await files.info(uri);
    if (info && info.modifiedAt < STARTED_AT) found.push({ uri, ...info });
  }
  return found.sort((a, b) => b.modifiedAt - a.modifiedAt);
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
    const left = await pickedBefore();
    const pending = await getPendingResultAsync();
    const answer = pending && 'assets' in pending ? await ready(pending.assets) : null;
    // The picker only remembers what it waits for when its window was closed in order. Where it
    // does, the camera's file is the same photo.
    const newest = answer ? undefined : left.find(({ size }) => size > 0);
    for (const file of left) if (file !== newest) await files.remove(file.uri);
    return newest ? asJpeg(newest.uri) : answer;
  },
};
