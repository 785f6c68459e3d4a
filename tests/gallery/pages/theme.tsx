/*
 * Puts the theme on one page: text styles, tones and colour tokens, below buttons that switch
 * between system, light and dark. A press hands the preference to the store, and the samples take
 * their values from the shared theme modules, not from props. The input shows body text, surface
 * and placeholder colour together. The last button pushes the text page.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Pressable, ScrollView, View } from 'react-native';
import { COLOR_TOKENS } from '@/domain/theme/palettes';
import { Text, TextInput } from '@/platform/text';
import { useStore } from '@/store/store';
import { colors } from '@/ui/theme/colors';
import { surface } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { radius, space } from '@/ui/theme/tokens';
import { tones, type Tone } from '@/ui/theme/tones';

/**
 * `as const` keeps the literal names, so `type[name]` is checked by the compiler, and a name that
 * the text styles lack fails to build.
 */
const TEXTS = ['display', 'title', 'h2', 'body', 'section', 'label', 'small', 'amount'] as const;
/**
 * The annotation refuses an unknown tone but doesn't demand a complete list, so a tone added to
 * `Tone` has to be added here by hand to be shown.
 */
const TONES: readonly Tone[] = ['neutral', 'primary', 'info', 'success', 'warn', 'danger'];

export default function ThemePage() {
  const router = useRouter();
  // Selects just the setter, so the page doesn't mark which preference is chosen.
  const setPreference = useStore((state) => state.setThemePreference);
  // Lasts as long as the page stays mounted; after a remount the input is empty and shows its
  // placeholder again.
  const [typed, setTyped] = useState('');

  // Swatches are 20% wide in a wrapping row, so five fit on a line. Each puts its
  // `backgroundColor` after `surface` in the style array, because the later entry wins; the other
  // way round, a background set by `surface` would cover the token's colour.
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.md }}>
      <View style={{ flexDirection: 'row', gap: space.lg }}>
        {(['system', 'light', 'dark'] as const).map((preference) => (
          <Pressable
            key={preference}
            accessibilityRole="button"
            onPress={() => setPreference(preference)}
          >
            <Text style={type.body}>{preference}</Text>
          </Pressable>
        ))}
        <Pressable accessibilityRole="button" onPress={() => router.push('/text')}>
          <Text style={type.body}>next page</Text>
        </Pressable>
      </View>
      <TextInput
        accessibilityLabel="Note"
        placeholder="Note"
        placeholderTextColor={colors.textTertiary}
        value={typed}
        onChangeText={setTyped}
        style={[type.body, surface, { padding: space.md }]}
      />
      <View style={[surface, { padding: space.lg, gap: space.xs }]}>
        {TEXTS.map((name) => (
          <Text key={name} style={type[name]}>
            {name} $1,234.56
          </Text>
        ))}
      </View>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.sm }}>
        {TONES.map((tone) => (
          <View
            key={tone}
            style={{ padding: space.sm, borderRadius: radius.sm, backgroundColor: tones[tone].bg }}
          >
            <Text style={{ color: tones[tone].fg }}>{tone}</Text>
          </View>
        ))}
      </View>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap' }}>
        {COLOR_TOKENS.map((token) => (
          <View key={token} style={{ width: '20%', padding: space.xs }}>
            <View style={[surface, { height: 32, backgroundColor: colors[token] }]} />
            <Text style={{ fontSize: 9, color: colors.muted }}>{token}</Text>
          </View>
        ))}
      </View>
    </ScrollView>
  );
}
