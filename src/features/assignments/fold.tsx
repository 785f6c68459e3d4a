import { useState, type ReactNode } from 'react';
import { View } from 'react-native';
import { Icon } from '@/ui/components/icon';
import { SectionRow } from '@/ui/components/section-row';
import { colors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

type Props = {
  label: string;
  /** What is set in it, to be read without opening it; below the label when it may be long. */
  value?: string;
  detail?: string;
  /** Keeps it open: something in it has to be mended first. */
  hasIssue?: boolean;
  children?: ReactNode;
};

/** A part of an editor that most leave as it is: one row, until it is opened. */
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
