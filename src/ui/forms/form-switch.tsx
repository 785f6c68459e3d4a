import type { FieldValues } from 'react-hook-form';
import { StyleSheet, View } from 'react-native';
import { Text } from '@/platform/text';
import { SwitchRow } from '../components/switch-row';
import { pressed as whilePressed } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { hit, space } from '../theme/tokens';
import type { FieldBinding } from './field-binding';
import { useFormPick } from './use-form-pick';

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, boolean> & {
  label: string;
  hint?: string;
};

export function FormSwitch<Values extends FieldValues, Output>({
  label,
  hint,
  ...binding
}: Props<Values, Output>) {
  const { value, change } = useFormPick(binding);
  return (
    <SwitchRow
      label={label}
      detail={hint}
      toggle={{ value, onValueChange: change }}
      style={({ pressed }) => [styles.row, pressed && whilePressed.content]}
    >
      <View style={styles.texts}>
        <Text style={type.body}>{label}</Text>
        {hint ? <Text style={type.small}>{hint}</Text> : null}
      </View>
    </SwitchRow>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: hit.min },
  texts: { flex: 1, gap: 2 },
});
