import { View } from 'react-native';
import { Text } from '@/platform/text';

export default function TextPage() {
  return (
    <View style={{ padding: 16, gap: 8 }}>
      <Text style={{ fontSize: 20 }}>Grows with the font scale</Text>
      <Text style={{ fontSize: 20 }} maxFontSizeMultiplier={1.2}>
        Grows a little
      </Text>
    </View>
  );
}
