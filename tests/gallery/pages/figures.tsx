/*
 * Steps number and progress components through fixed values, so that each press of the button
 * makes them move from one figure to the next. A single counter drives the changing figures:
 * amounts and ring progress are looked up from it, and the count of shifts is calculated from it.
 * Stats with fixed values stand beside them.
 */
import { useState } from 'react';
import { Pressable, ScrollView, View } from 'react-native';
import { Text } from '@/platform/text';
import { AnimatedNumber } from '@/ui/components/animated-number';
import { ProgressRing } from '@/ui/components/progress-ring';
import { Stat } from '@/ui/components/stat';
import { StatRow } from '@/ui/components/stat-row';
import { GLYPH_MAX_SCALE } from '@/ui/theme/text-scale';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

const AMOUNTS = [123_456, 9_876_543, 0];

export default function FiguresPage() {
  // Only grows. The animated number reacts to the first press alone, going from 1200 to 1500,
  // while the shift count goes 14, 1014, 2014.
  const [step, setStep] = useState(0);
  // The remainder wraps round the three amounts, so the fourth value is the first again. The
  // fallback is for the type checker, as the index stays in range.
  const cents = AMOUNTS[step % AMOUNTS.length] ?? 0;
  // 1.3 and -0.2 lie outside the range from 0 to 1 on purpose of display: the text in the ring
  // then reads 130 and -20. With five values here and three amounts, a pairing returns after 15
  // presses.
  const progress = [0.3, 0.8, 1.3, -0.2, 0.5][step % 5] ?? 0;

  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <Pressable accessibilityRole="button" onPress={() => setStep(step + 1)}>
        <Text style={type.body}>Next values</Text>
      </Pressable>
      <AnimatedNumber value={step === 0 ? 1200 : 1500} style={type.title} />
      <View style={{ flexDirection: 'row', gap: space.md }}>
        <Stat label="Owed to you" value={cents} format="money" style={{ flex: 1 }} />
        <Stat label="Next shift" value="Tomorrow" style={{ flex: 1 }} />
      </View>
      <StatRow
        stats={[
          { label: 'Net after shift costs', value: 12_276_000 + cents, format: 'money' },
          { label: 'Received', value: 7_902_000, format: 'money', emphasis: 'secondary' },
        ]}
      />
      <Stat label="Shifts this year" value={step * 1000 + 14} emphasis="secondary" />
      <View style={{ flexDirection: 'row', gap: space.lg }}>
        <ProgressRing progress={progress} accessibilityLabel="CME hours">
          <Text style={type.label} maxFontSizeMultiplier={GLYPH_MAX_SCALE}>
            {Math.round(progress * 100)}
          </Text>
        </ProgressRing>
        <ProgressRing progress={0.1} accessibilityLabel="A tenth" size={96} strokeWidth={10} />
        <ProgressRing progress={0.75} accessibilityLabel="Three quarters" />
      </View>
    </ScrollView>
  );
}
