/*
 * Draws one kind of tax-home evidence with its photos, two buttons for adding one and an on-file
 * switch. The row reads the tax-home record from the store and writes back through the store or
 * the evidence-photo functions, so a changed record comes back as a new render. The only local
 * state is which photo source is busy. Each thumbnail asks before it removes its photo, and
 * removal runs in the background with its errors reported.
 */
import { useState } from 'react';
import { Pressable, View } from 'react-native';
import type { PhotoSource } from '@/domain/receipts/photos/photo-pick';
import type { EvidenceAttachment, TaxHomeEvidenceKind } from '@/domain/records/tax-home-record';
import { evidenceStateText, type TAX_HOME_EVIDENCE } from '@/domain/tax/tax-home-evidence';
import { evidenceItem } from '@/domain/tax/tax-home-record';
import { Text } from '@/platform/text';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Icon } from '@/ui/components/icon';
import { SwitchLine } from '@/ui/components/switch-line';
import { showDialog } from '@/ui/feedback/dialog';
import { colors } from '@/ui/theme/colors';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { hitSlopFor, radius, space } from '@/ui/theme/tokens';
import { useLayoutScale } from '@/ui/theme/use-text-scale';
import { attachPhotoWithNotice, type AttachPhoto } from '../photos/attach-photo';
import { ReceiptPhoto } from '../photos/receipt-photo';
import { addEvidencePhoto, removeEvidencePhoto } from './evidence-photos';

/** One kind of document that shows where home is: its photos, or a word that the user has it. */
export function EvidenceRow({ kind, label, detail }: (typeof TAX_HOME_EVIDENCE)[number]) {
  const item = evidenceItem(
    useStore((state) => state.taxHomeRecord),
    kind,
  );
  // Holds the source being added from, or null when idle. While it is 'camera', both buttons are
  // disabled but only the camera button shows as loading, so a second pick can't be started from
  // this row.
  const [adding, setAdding] = useState<PhotoSource | null>(null);
  const attach: AttachPhoto = async (source) => {
    setAdding(source);
    try {
      // The await matters: returning the bare promise would run the finally block at once and
      // enable the buttons while the photo is still being picked or stored.
      return await addEvidencePhoto(kind, source);
    } finally {
      setAdding(null);
    }
  };
  // Both buttons share this builder. The accessibility label adds the document's name, because
  // "Camera" alone would sound the same in each evidence row.
  const addButton = (source: PhotoSource, name: string) => (
    <Button
      label={name}
      icon={source === 'camera' ? 'camera-outline' : 'images-outline'}
      variant="secondary"
      size="sm"
      accessibilityLabel={`${name}: ${label}`}
      disabled={adding !== null}
      loading={adding === source}
      onPress={() => void attachPhotoWithNotice(source, attach)}
    />
  );
  return (
    <View style={styles.row}>
      <View style={styles.head}>
        <View style={styles.texts}>
          <Text style={type.body}>{label}</Text>
          <Text style={type.small}>{detail}</Text>
        </View>
        <Text style={type.label}>{evidenceStateText(item)}</Text>
      </View>
      {item.attachments.length > 0 ? (
        <View style={styles.photos}>
          {item.attachments.map((attachment) => (
            <EvidencePhoto key={attachment.id} kind={kind} label={label} attachment={attachment} />
          ))}
        </View>
      ) : null}
      <View style={styles.buttons}>
        {addButton('camera', 'Camera')}
        {addButton('library', 'Library')}
      </View>
      <SwitchLine
        label="On file"
        accessibilityLabel={`${label} kept on file`}
        toggle={{
          value: item.onFile ?? false,
          onValueChange: (onFile) => useStore.getState().setEvidenceOnFile(kind, onFile),
        }}
      />
    </View>
  );
}

/** Holds the sentence about a photo that is on another phone only. */
const THUMBNAIL = 104;
/**
 * Used for the button's width and height and for its hit slop, so the touch area follows when the
 * size changes. Unlike the thumbnail, it doesn't grow with the layout scale.
 */
const REMOVE = 28;

type PhotoProps = { kind: TaxHomeEvidenceKind; label: string; attachment: EvidenceAttachment };

function EvidencePhoto({ kind, label, attachment }: PhotoProps) {
  // The scale comes from a hook, so the size is set inline and not in the style sheet: a scale of
  // 1.5 gives a square of 156.
  const size = THUMBNAIL * useLayoutScale();
  // Nothing waits for the removal, so the catch is what keeps a failed file deletion from becoming
  // an unhandled rejection.
  const remove = () =>
    void removeEvidencePhoto(kind, attachment).catch(
      reportHandledAs('photos', { detail: { operation: 'removeEvidence' } }),
    );
  // The long press and the small close button both come here, so neither removes a photo without
  // the dialog.
  const askToRemove = () =>
    showDialog('Remove this photo?', 'The encrypted copy is deleted from this device.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Remove', style: 'destructive', onPress: remove },
    ]);
  return (
    <View>
      <Pressable
        accessibilityRole="imagebutton"
        accessibilityLabel={`${label} photo`}
        accessibilityHint="Long press to remove"
        onLongPress={askToRemove}
        style={({ pressed }) => [
          styles.thumbnail,
          { width: size, height: size },
          pressed && whilePressed.content,
        ]}
      >
        <ReceiptPhoto thumbnail uri={attachment.imageUri} contentFit="cover" style={styles.photo} />
      </Pressable>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Remove ${label} photo`}
        hitSlop={hitSlopFor(REMOVE)}
        onPress={askToRemove}
        style={({ pressed }) => [styles.remove, pressed && whilePressed.content]}
      >
        <Icon name="close" size={18} color={colors.ink} />
      </Pressable>
    </View>
  );
}

/**
 * The thumbnail clips its photo to the rounded corners. The remove button is its sibling, placed
 * absolutely in the shared wrapper and drawn later, so it lies on top without being clipped.
 */
const styles = themedStyles(() => ({
  row: { gap: space.sm },
  head: { flexDirection: 'row', gap: space.md },
  texts: { flex: 1, gap: 2 },
  photos: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  thumbnail: {
    overflow: 'hidden',
    justifyContent: 'center',
    borderRadius: radius.md,
    backgroundColor: colors.border,
  },
  photo: { width: '100%', height: '100%' },
  remove: {
    position: 'absolute',
    top: space.xs,
    right: space.xs,
    width: REMOVE,
    height: REMOVE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
    backgroundColor: colors.surface,
  },
}));
