import { useState } from 'react';
import { ScrollView } from 'react-native';
import { ok, type PhotoSource } from '@/domain';
import { attachPhotoWithNotice, ReceiptPhoto } from '@/features/photos';
import { pickPhoto, storePickedPhoto } from '@/services/photos';
import { Button } from '@/ui/components';
import { space } from '@/ui/theme';

export default function PhotoPage() {
  const [uri, setUri] = useState('file:///document/receipts/missing.jpg');

  async function attach(source: PhotoSource) {
    const picked = await pickPhoto(source);
    if (!picked.ok) return picked;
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
