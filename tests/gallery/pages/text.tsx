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
      <View style={{ flexDirection: 'row', width: 34, transform: [{ scale: 1.01 }] }}>
        <Text adjustsFontSizeToFit numberOfLines={1} style={{ flexShrink: 1, fontSize: 14 }}>
          Fitted
        </Text>
      </View>
      {/* Its width doesn't go with its size, as where a browser rounds the widths of letters. */}
      <Text
        adjustsFontSizeToFit
        numberOfLines={1}
        style={{ width: 80, fontSize: 60, letterSpacing: -20 }}
      >
        Dismissed
      </Text>
    </View>
  );
}
