/*
 * Binds one form field to an attached document and offers the camera and the photo library as ways
 * to fill it. A pick goes through the `photos` object of the form, and only the stored result is
 * written to the field. An existing attachment is shown above the buttons, where a confirmed long
 * press sets the field back to null. A PDF gets an icon and a line of text, as `RemovablePhoto`
 * draws the image itself only when it has no children.
 */
import type { FieldValues } from 'react-hook-form';
import { View } from 'react-native';
import type { PhotoSource } from '@/domain/receipts/photos/photo-pick';
import type { Attachment } from '@/domain/records/attachment';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Icon } from '@/ui/components/icon';
import type { FieldBinding } from '@/ui/forms/field-binding';
import { useFormPick } from '@/ui/forms/use-form-pick';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { RemovablePhoto } from './removable-photo';
import type { FormPhotos } from './use-form-photos';

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, Attachment | null> & {
  /**
   * Passed in and not created here, so the owner of the form can see `storing` as well and hold
   * back a save until it is null.
   */
  photos: FormPhotos;
  /** What the attachment is, as in "Remove photo?". */
  noun: string;
  scanLabel: string;
  /** Takes the place of `scanLabel` once there is an attachment. */
  retakeLabel: string;
  /** The last photo is still being read, and the next has to wait. */
  reading?: boolean;
};

/** The photographed document of a record, and the ways to attach one. */
export function AttachmentField<Values extends FieldValues, Output>({
  photos,
  noun,
  scanLabel,
  retakeLabel,
  reading = false,
  ...binding
}: Props<Values, Output>) {
  // `binding` is whatever remains of the props after the ones named above, which is what ties this
  // component to a field.
  const { value: attachment, change } = useFormPick(binding);
  // The callback runs only once the photo is stored, so a cancelled or failed pick leaves the
  // earlier attachment in place. A new photo replaces the whole value, including the type: after a
  // PDF, the field holds 'image/jpeg' and the image is drawn again.
  const attach = (source: PhotoSource) =>
    photos.attach(source, ({ imageUri, originalImageUri }) =>
      change({ uri: imageUri, originalUri: originalImageUri, mimeType: 'image/jpeg' }),
    );
  // Blocks both buttons, so a second photo can't be started while one is being stored or read. The
  // loading sign appears only on the button whose source is being stored; `reading` disables
  // without it.
  const waits = reading || photos.storing !== null;
  return (
    <View style={styles.field}>
      {attachment ? (
        <RemovablePhoto
          uri={attachment.uri}
          height={220}
          accessibilityLabel={`Attached ${noun}`}
          accessibilityHint={`Long press to remove the ${noun}`}
          question={`Remove ${noun}?`}
          onRemove={() => change(null)}
        >
          {attachment.mimeType === 'application/pdf' ? (
            <View style={styles.document}>
              <Icon name="document-text-outline" size={28} color={colors.muted} />
              <Text style={type.body}>PDF attached</Text>
            </View>
          ) : undefined}
        </RemovablePhoto>
      ) : null}
      <ButtonRow>
        <Button
          label={attachment ? retakeLabel : scanLabel}
          icon="camera-outline"
          variant="secondary"
          size="md"
          width="fill"
          disabled={waits}
          loading={photos.storing === 'camera'}
          onPress={() => attach('camera')}
        />
        <Button
          label="From photos"
          icon="images-outline"
          variant="secondary"
          size="md"
          width="fill"
          disabled={waits}
          loading={photos.storing === 'library'}
          onPress={() => attach('library')}
        />
      </ButtonRow>
    </View>
  );
}

const styles = themedStyles(() => ({
  field: { gap: space.md },
  document: { alignItems: 'center', gap: space.sm, padding: space.xl },
}));
