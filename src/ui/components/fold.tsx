import { useState, type ReactNode } from 'react';
import { View } from 'react-native';
import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { Icon } from './icon';
import { SectionRow } from './section-row';

type Props = {
  label: string;
  /** What is set in it, to be read without opening it; below the label when it may be long. */
  value?: string;
  detail?: string;
  /** Keeps it open: something in it has to be mended first. */
  hasIssue?: boolean;
  children?: ReactNode;
};

/** What most leave as it is: one row, until it is opened. */
export function Fold({ label, value, detail, hasIssue = false, children }: Props) {
  const [isOpen, setIsOpen] = useState(false);
  const expanded = isOpen || hasIssue;
  return (
    <>
      <SectionRow
        label={label}
        value={value}
        detail={detail}
        expanded={expanded}
        onPress={() => setIsOpen(!isOpen)}
      >
        <Icon
          name={expanded ? 'chevron-up' : 'chevron-down'}
          size={18}
          color={colors.textTertiary}
        />
      </SectionRow>
      {expanded ? <View style={styles.body}>{children}</View> : null}
    </>
  );
}

const styles = themedStyles(() => ({
  body: { gap: space.lg, paddingHorizontal: space.lg, paddingBottom: space.lg },
}));
