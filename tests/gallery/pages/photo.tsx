/*
 * Shows a receipt photo and replaces it with one from the library or the camera. Both buttons hand
 * the same attach function to a helper, which calls it with the source.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';
import type { PhotoSource } from '@/domain/receipts/photos/photo-pick';
import { ok } from '@/domain/values/result';
import { attachPhotoWithNotice } from '@/features/photos/attach-photo';
import { ReceiptPhoto } from '@/features/photos/receipt-photo';
import { pickPhoto } from '@/services/photos/pick-photo';
import { storePickedPhoto } from '@/services/photos/store-photo';
import { Button } from '@/ui/components/button';
import { space } from '@/ui/theme/tokens';

export default function PhotoPage() {
  // Starts with a path meant to have no file, so the photo's missing state shows first.
  const [uri, setUri] = useState('file:///document/receipts/missing.jpg');

  async function attach(source: PhotoSource) {
    const picked = await pickPhoto(source);
    // A pick that fails goes back to the caller as it is, and the photo shown stays.
    if (!picked.ok) return picked;
    // The stored photo's address is what is shown and returned, not the picked one, so storing has
    // to finish first.
    const { imageUri } = await storePickedPhoto(picked.value);
    setUri(imageUri);
    return ok(imageUri);
  }

  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <ReceiptPhoto uri={uri} accessibilityLabel="Receipt" style={{ width: 160, height: 160 }} />
      <Button label="Choose photo" onPress={() => attachPhotoWithNotice('library', attach)} />
      <Button label="Take photo" onPress={() => attachPhotoWithNotice('camera', attach)} />
    </ScrollView>
  );
}
