/*
 * Lays out a card with a label, a large figure and a line of detail, which a screen reader hears
 * as one phrase. The texts come ready formatted from the caller.
 */
import type { ReactNode } from 'react';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { HeardAsOne } from '@/ui/components/heard-as-one';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';

type Props = {
  label: string;
  value: string;
  /** What stands behind the figure. */
  detail: string;
  /**
   * Drawn in the same card below the figure, but outside the group that is heard as one, so it
   * keeps its own accessibility.
   */
  children?: ReactNode;
};

/** The one figure that a report is about. */
export function HeadlineCard({ label, value, detail, children }: Props) {
  return (
    <Card mode="content">
      <HeardAsOne label={`${label}, ${value}, ${detail}`} style={styles.headline}>
        <Text style={type.label}>{keepDots(label)}</Text>
        <Text numberOfLines={1} adjustsFontSizeToFit style={styles.value}>
          {value}
        </Text>
        <Text style={type.small}>{keepDots(detail)}</Text>
      </HeardAsOne>
      {children}
    </Card>
  );
}

const styles = themedStyles(() => ({
  headline: { gap: 2 },
  value: { ...type.title, fontSize: 34, fontVariant: ['tabular-nums'] },
}));
