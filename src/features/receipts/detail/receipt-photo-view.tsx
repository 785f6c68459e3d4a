import { useState } from 'react';
import { View } from 'react-native';
import { colors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius } from '@/ui/theme/tokens';
import { ReceiptPhoto } from '../../photos/receipt-photo';

/** The usual sheet, until the photo tells. */
const USUAL_SHAPE = 3 / 4;

/** A receipt's photo as wide as the screen and as high as that makes it, so that it can be read. */
export function ReceiptPhotoView({ uri }: { uri: string }) {
  const [shape, setShape] = useState(USUAL_SHAPE);
  return (
    <View style={styles.frame}>
      <ReceiptPhoto
        uri={uri}
        accessible
        accessibilityLabel="Receipt photo"
        contentFit="contain"
        onLoad={({ source: { width, height } }) => {
          if (width > 0 && height > 0) setShape(width / height);
        }}
        style={{ width: '100%', aspectRatio: shape }}
      />
    </View>
  );
}

const styles = themedStyles(() => ({
  frame: { overflow: 'hidden', borderRadius: radius.lg, backgroundColor: colors.border },
}));
