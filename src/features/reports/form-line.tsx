import { View } from 'react-native';
import { keepDots, keepTogether } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { HeardAsOne } from '@/ui/components/heard-as-one';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText, useLayoutScale } from '@/ui/theme/use-text-scale';

type Props = {
  /** The line's number on a tax form, or the code of a state. */
  code: string;
  label: string;
  /** Each part only where there is something to tell. */
  details?: readonly (string | false)[];
  value: string;
};

/** The labels stand below each other, whatever the codes. */
const CODE_WIDTH = 28;

/** One line of a report that follows a form. */
export function FormLine({ code, label, details = [], value }: Props) {
  const large = useLargeText();
  const scale = useLayoutScale();
  const detail = details.flatMap((part) => (part ? [keepTogether(part)] : [])).join(' · ');
  return (
    <HeardAsOne label={[code, label, value, detail].filter(Boolean).join(', ')} style={styles.line}>
      <Text style={[styles.code, { minWidth: CODE_WIDTH * scale }]}>{code}</Text>
      <View style={styles.texts}>
        <View style={!large && styles.sideBySide}>
          <Text style={large ? type.body : styles.label}>{label}</Text>
          <Text style={type.amount}>{value}</Text>
        </View>
        {detail ? <Text style={type.small}>{keepDots(detail)}</Text> : null}
      </View>
    </HeardAsOne>
  );
}

const styles = themedStyles(() => ({
  line: { flexDirection: 'row', gap: space.md },
  code: { ...type.label, paddingTop: 3, color: colors.primary },
  texts: { flex: 1, gap: 2 },
  sideBySide: { flexDirection: 'row', gap: space.md },
  label: { ...type.body, flex: 1 },
}));
