import { View } from 'react-native';
import { Text } from '@/platform/text';

export default function TextPage() {
  return (
    <View style={{ padding: 16, gap: 8 }}>
      <Text style={{ fontSize: 20 }}>Grows with the font scale</Text>
      <Text style={{ fontSize: 20 }} maxFontSizeMultiplier={1.2}>
        Grows a little
      </Text>
      <View style={{ flexDirection: 'row', width: 120 }}>
        <Text style={{ flexShrink: 1 }}>https://meet.example.com/j/85512345678</Text>
      </View>
      {/* As wide as its text, which measures a fraction wider still. */}
      <View style={{ flexDirection: 'row', width: 36, transform: [{ scale: 1.01 }] }}>
        <Text adjustsFontSizeToFit numberOfLines={1} style={{ flexShrink: 1, fontSize: 14 }}>
          Fitted
        </Text>
      </View>
    </View>
  );
}
