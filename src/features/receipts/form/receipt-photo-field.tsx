/*
 * Shows the photo value of a form in one of two ways: a button that attaches one while it is null,
 * else the picture with its removal. Both write through the change of useFormPick, so the form
 * alone holds the photo.
 */
import type { FieldValues } from 'react-hook-form';
import type { PhotoPair } from '@/services/photos/store-photo';
import { Button } from '@/ui/components/button';
import type { FieldBinding } from '@/ui/forms/field-binding';
import { useFormPick } from '@/ui/forms/use-form-pick';
import { RemovablePhoto } from '../../photos/removable-photo';
import type { FormPhotos } from '../../photos/use-form-photos';

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, PhotoPair | null> & {
  photos: FormPhotos;
};

/** The photo of a receipt, or the way to attach one. */
export function ReceiptPhotoField<Values extends FieldValues, Output>({
  photos,
  ...binding
}: Props<Values, Output>) {
  const { value: photo, change } = useFormPick(binding);
  // Also true after a removal, so change(null) brings the button back.
  if (!photo) {
    return (
      <Button
        label="Attach photo"
        icon="image-outline"
        variant="secondary"
        loading={photos.storing !== null}
        onPress={() => photos.attach('library', change)}
      />
    );
  }
  // Shows the photo as it is now; removing it drops the original's address too.
  return (
    <RemovablePhoto
      uri={photo.imageUri}
      height={320}
      accessibilityLabel="Receipt photo"
      accessibilityHint="Hold to remove it"
      question="Remove photo?"
      onRemove={() => change(null)}
    />
  );
}
