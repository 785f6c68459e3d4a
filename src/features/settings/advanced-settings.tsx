/*
 * Shows a collapsed section that opens to the shift filter, the remembered ignores and a way to
 * the recovered data. Whether it is open is local state, so it is closed again after each new
 * mount. The list of ignores comes from a hook, and its "Forget" buttons act on the store
 * directly.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Icon } from '@/ui/components/icon';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useTitleLines } from '@/ui/theme/use-text-scale';
import { ShiftFilterSetting } from '../calendar/sources/shift-filter-setting';
import { useRememberedIgnores } from '../calendar/sources/use-remembered-ignores';

/** What few ever need, closed until asked for. */
export function AdvancedSettings() {
  // While this is false the body isn't rendered at all, so the settings inside it mount, and their
  // hooks run, only once the user opens the section. Closing it unmounts them, and any state they
  // hold themselves is lost.
  const [open, setOpen] = useState(false);
  return (
    <Section>
      <SectionRow label="Advanced" expanded={open} onPress={() => setOpen(!open)}>
        <Icon name={open ? 'chevron-up' : 'chevron-down'} size={18} color={colors.textTertiary} />
      </SectionRow>
      {open ? (
        <View style={styles.body}>
          <Text style={type.small}>Tune how calendar events are recognized as shifts.</Text>
          <ShiftFilterSetting />
          <RememberedIgnores />
          <View style={styles.recovered}>
            <Button
              label="Recovered data"
              icon="medkit-outline"
              variant="secondary"
              size="sm"
              onPress={() => router.navigate(pathTo('recovered-data'))}
            />
          </View>
        </View>
      ) : null}
    </Section>
  );
}

/** What the user never wants to see again, to be taken back. */
function RememberedIgnores() {
  // Both hooks must run before the early return below: React needs the same hooks in the same
  // order on each render, also when the list goes from one entry to none.
  const ignores = useRememberedIgnores();
  const titleLines = useTitleLines(1);
  if (ignores.length === 0) return null;
  // Each button looks the same, so its spoken label repeats title and scope to tell which entry it
  // forgets. Removal goes by `id`, because two entries may share a title. The handler takes the
  // action from `getState()` when pressed, which needs no subscription to the store.
  return (
    <View style={styles.ignores}>
      <Text accessibilityRole="header" style={type.label}>
        Remembered ignores
      </Text>
      {ignores.map(({ id, title, scope }) => (
        <View key={id} style={styles.ignore}>
          <View style={styles.texts}>
            <Text numberOfLines={titleLines} style={type.body}>
              {title}
            </Text>
            <Text style={type.small}>{scope}</Text>
          </View>
          <Button
            label="Forget"
            variant="secondary"
            size="sm"
            accessibilityLabel={`Forget: ${title}, ${scope}`}
            onPress={() => useStore.getState().removeIgnorePattern(id)}
          />
        </View>
      ))}
    </View>
  );
}

const styles = themedStyles(() => ({
  body: { gap: space.lg, padding: space.lg },
  ignores: { gap: space.sm },
  ignore: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  texts: { flex: 1, gap: 2 },
  recovered: { alignItems: 'flex-start' },
}));
