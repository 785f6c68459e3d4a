import type { FieldValues } from 'react-hook-form';
import { Pressable } from 'react-native';
import { ok } from '@/domain/values/result';
import { pickPhoto } from '@/services/photos/pick-photo';
import { storePickedPhoto, type PhotoPair } from '@/services/photos/store-photo';
import { Button } from '@/ui/components/button';
import { showDialog } from '@/ui/feedback/dialog';
import type { FieldBinding } from '@/ui/forms/field-binding';
import { useFormPick } from '@/ui/forms/use-form-pick';
import { colors } from '@/ui/theme/colors';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius } from '@/ui/theme/tokens';
import { attachPhotoWithNotice, type AttachPhoto } from '../../photos/attach-photo';
import { ReceiptPhoto } from '../../photos/receipt-photo';

type Props<Values extends FieldValues, Output> = FieldBinding<
  Values,
  Output,
  PhotoPair | null
> & {
  /** A picked photo is being stored. Whoever saves the form now would lose it. */
  storing: boolean;
  setStoring: (storing: boolean) => void;
};

/** The photo of a receipt, or the way to attach one. */
export function ReceiptPhotoField<Values extends FieldValues, Output>({
  storing,
  setStoring,
  ...binding
}: Props<Values, Output>) {
  const { value: photo, change } = useFormPick(binding);

  const attach: AttachPhoto = async (source) => {
    const picked = await pickPhoto(source);
    if (!picked.ok) return picked;
    setStoring(true);
    try {
      change(await storePickedPhoto(picked.value));
    } finally {
      setStoring(false);
    }
    return ok(undefined);
  };

  if (!photo) {
    return (
      <Button
        label="Attach photo"
        icon="image-outline"
        variant="secondary"
        loading={storing}
        onPress={() => void attachPhotoWithNotice('library', attach)}
      />
    );
  }
  const askToRemove = () =>
    showDialog('Remove photo?', undefined, [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Remove', style: 'destructive', onPress: () => change(null) },
    ]);
  return (
    <Pressable
      accessibilityRole="imagebutton"
      accessibilityLabel="Receipt photo"
      accessibilityHint="Hold to remove it"
      onLongPress={askToRemove}
      style={({ pressed }) => [styles.frame, pressed && whilePressed.content]}
    >
      <ReceiptPhoto uri={photo.imageUri} contentFit="contain" style={styles.photo} />
    </Pressable>
  );
}

const styles = themedStyles(() => ({
  frame: { overflow: 'hidden', borderRadius: radius.lg, backgroundColor: colors.border },
  photo: { width: '100%', height: 320 },
}));
