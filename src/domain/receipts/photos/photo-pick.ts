import { z } from 'zod';

/** Where the user takes a photo from. */
export const PhotoSourceSchema = z.enum(['camera', 'library']);
export type PhotoSource = z.infer<typeof PhotoSourceSchema>;

/** Why no photo came back. */
export const PhotoPickFailureSchema = z.enum([
  'cancelled',
  'camera_unavailable',
  'permission_denied',
  'picker_failed',
  'phone_full',
]);
export type PhotoPickFailure = z.infer<typeof PhotoPickFailureSchema>;

type WordedFailure = Exclude<PhotoPickFailure, 'cancelled' | 'phone_full'>;

export type PhotoPickNotice = {
  title: string;
  body: string;
  /** The user may choose a photo from the library instead. */
  offerLibrary: boolean;
};

/** For a photo that was picked but could not be stored. */
export const PHOTO_ATTACH_FAILED_NOTICE: PhotoPickNotice = {
  title: "Couldn't attach the photo",
  body: 'Something went wrong saving it. Try again.',
  offerLibrary: false,
};

/** With less than this free, the room is why a photo can't be taken or stored. In bytes. */
export const LEAST_ROOM_FOR_PHOTOS = 10 * 1024 * 1024;

export const PHONE_FULL_NOTICE: PhotoPickNotice = {
  title: "Your phone's storage is full",
  body: 'Delete a few videos or apps, then try again.',
  offerLibrary: false,
};

const NO_CAMERA =
  /missing_activity|resolve activity|camera_unavailable|camera not available|no camera/i;

/** The pickers name their failures only in words, so the words decide. */
export function photoPickFailureFromError(source: PhotoSource, error: unknown): WordedFailure {
  const text = errorText(error);
  if (source === 'camera' && NO_CAMERA.test(text)) return 'camera_unavailable';
  if (/permission/i.test(text)) return 'permission_denied';
  return 'picker_failed';
}

type NoticeText = Omit<PhotoPickNotice, 'offerLibrary'>;

const CAMERA_UNAVAILABLE: NoticeText = {
  title: 'Camera not available',
  body: "This device's camera isn't available. Choose a photo from your library instead.",
};

const NOTICES: Record<WordedFailure, Record<PhotoSource, NoticeText>> = {
  camera_unavailable: { camera: CAMERA_UNAVAILABLE, library: CAMERA_UNAVAILABLE },
  permission_denied: {
    camera: {
      title: 'Camera access is off',
      body: 'Allow camera access for Velno in Settings, or choose a photo from your library.',
    },
    library: {
      title: 'Photo access is off',
      body: 'Allow photo access for Velno in Settings to choose a photo.',
    },
  },
  picker_failed: {
    camera: {
      title: "Couldn't open the camera",
      body: 'Try again, or choose a photo from your library.',
    },
    library: { title: "Couldn't open your photos", body: 'Try again in a moment.' },
  },
};

export function photoPickNotice(
  source: PhotoSource,
  failure: PhotoPickFailure,
): PhotoPickNotice | null {
  if (failure === 'cancelled') return null;
  if (failure === 'phone_full') return PHONE_FULL_NOTICE;
  return { ...NOTICES[failure][source], offerLibrary: source === 'camera' };
}

function errorText(error: unknown): string {
  if (typeof error === 'string') return error;
  if (typeof error !== 'object' || error === null) return '';
  const parts = [
    'code' in error ? error.code : undefined,
    'message' in error ? error.message : undefined,
  ];
  return parts.filter((part) => typeof part === 'string').join(' ');
}
