import { StyleSheet, View } from 'react-native';
import { Text } from '@/platform/text';
import { pressed as whilePressed } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { hit, space } from '../theme/tokens';
import { SwitchRow, type Toggle } from './switch-row';

type Props = {
  label: string;
  detail?: string;
  /** Beside the switch, where the label names something else than what it turns on. */
  caption?: string;
  /** Read out instead of the label. */
  accessibilityLabel?: string;
  toggle: Toggle;
};

/** A switch with its texts, among the lines of a card or a form. */
export function SwitchLine({ label, detail, caption, accessibilityLabel = label, toggle }: Props) {
  return (
    <SwitchRow
      label={accessibilityLabel}
      detail={detail}
      toggle={toggle}
      style={({ pressed }) => [styles.line, pressed && whilePressed.content]}
    >
      <View style={styles.texts}>
        <Text style={type.body}>{label}</Text>
        {detail ? <Text style={type.small}>{detail}</Text> : null}
      </View>
      {caption ? <Text style={type.small}>{caption}</Text> : null}
    </SwitchRow>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: hit.min },
  texts: { flex: 1, gap: 2 },
});
