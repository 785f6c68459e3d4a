import type { FieldValues } from 'react-hook-form';
import { Pressable, StyleSheet, View } from 'react-native';
import { Text } from '@/platform/text';
import { RowSwitch } from '../components';
import { hit, pressed as whilePressed, space, type } from '../theme';
import type { FieldBinding } from './field-binding';
import { useFormField } from './use-form-field';

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, boolean> & {
  label: string;
  hint?: string;
};

export function FormSwitch<Values extends FieldValues, Output>({
  label,
  hint,
  ...binding
}: Props<Values, Output>) {
  const { value, change, touch } = useFormField(binding);
  const set = (next: boolean) => {
    change(next);
    touch();
  };
  return (
    <Pressable
      accessibilityRole="switch"
      accessibilityLabel={hint ? `${label}, ${hint}` : label}
      aria-checked={value}
      onPress={() => set(!value)}
      style={({ pressed }) => [styles.row, pressed && whilePressed.content]}
    >
      <View style={styles.texts}>
        <Text style={type.body}>{label}</Text>
        {hint ? <Text style={type.small}>{hint}</Text> : null}
      </View>
      <RowSwitch value={value} onValueChange={set} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: hit.min },
  texts: { flex: 1, gap: 2 },
});
