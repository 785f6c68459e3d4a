/*
 * Shows the theme preference from the store as a segmented choice and writes a new choice straight
 * back. It holds no state of its own, so the selected segment follows the store.
 */
import { StyleSheet, View } from 'react-native';
import type { ThemePreference } from '@/domain/theme/color-scheme';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { type } from '../theme/text-styles';
import { space } from '../theme/tokens';
import { Segmented, type ChoiceOption } from './segmented';

const THEMES: readonly ChoiceOption<ThemePreference>[] = [
  { value: 'system', label: 'System' },
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
];

/** The choice of the theme, which takes effect at once. */
export function AppearanceSetting() {
  // Value and setter are selected one by one: a selector that built an object of both would return
  // a new one each time.
  const preference = useStore((state) => state.themePreference);
  const setPreference = useStore((state) => state.setThemePreference);
  return (
    <View style={styles.setting}>
      <Text style={type.body}>Theme</Text>
      <Segmented
        options={THEMES}
        value={preference}
        onChange={setPreference}
        accessibilityLabel="Theme"
      />
    </View>
  );
}

const styles = StyleSheet.create({ setting: { gap: space.md, padding: space.lg } });
