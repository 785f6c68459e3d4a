import { useEffect, useState } from 'react';
import type { PhotoSource } from '@/domain/receipts/photos/photo-pick';
import { ok } from '@/domain/values/result';
import { holdPhotoCleanup } from '@/services/photos/photo-cleanup';
import { pickPhoto } from '@/services/photos/pick-photo';
import { storePickedPhoto, type PhotoPair } from '@/services/photos/store-photo';
import { attachPhotoWithNotice, type AttachPhoto } from './attach-photo';

export type FormPhotos = {
  /** Where the photo comes from that is being stored. Whoever saves the form now would lose it. */
  readonly storing: PhotoSource | null;
  /** Has the user pick a photo and stores it; `keep` puts it into the form. */
  readonly attach: (source: PhotoSource, keep: (photo: PhotoPair) => void) => void;
};

/** For a form that holds a photo. */
export function useFormPhotos(): FormPhotos {
  const [storing, setStoring] = useState<PhotoSource | null>(null);

  // No record names the photo before the form is saved.
  useEffect(holdPhotoCleanup, []);

  return {
    storing,
    attach(firstSource, keep) {
      const attach: AttachPhoto = async (source) => {
        const picked = await pickPhoto(source);
        if (!picked.ok) return picked;
        setStoring(source);
        try {
          keep(await storePickedPhoto(picked.value));
        } finally {
          setStoring(null);
        }
        return ok(undefined);
      };
      void attachPhotoWithNotice(firstSource, attach);
    },
  };
}
