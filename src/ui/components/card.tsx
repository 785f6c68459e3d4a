/*
 * Frames a block of content, with an optional header and footer, in a list layout or a content
 * layout. `Card` takes the layout from `mode` or, without it, from what its children are. That one
 * choice sets the padding and gap, the insets of header and footer, and the value that
 * `ContainedRows` passes down to the rows inside.
 */
import { Children, type ReactNode } from 'react';
import { View, type StyleProp, type ViewStyle } from 'react-native';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { surface } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { useLargeText } from '../theme/use-text-scale';
import { Button } from './button';
import { ContainedRows } from './contained-rows';
import { isListRowElement } from './list-row-types';
import { ROW_INSET } from './row-size';

type CardMode = 'list' | 'content';

type Props = {
  title?: string;
  /**
   * Stands in the header, so it is drawn only when there is a title too.
   */
  action?: { readonly label: string; readonly onPress: () => void };
  /** A card that holds nothing but list rows is a list by itself. */
  mode?: CardMode;
  footer?: string;
  children?: ReactNode;
  /**
   * Comes last in the style array and so overrides the card's own padding and gap in either
   * layout.
   */
  style?: StyleProp<ViewStyle>;
};

/**
 * `Children.toArray` drops null, undefined and booleans, so a row left out by a condition doesn't
 * turn a list into content. The length check is needed because `every` is true for an empty array:
 * a card without children is content.
 */
function modeOf(children: ReactNode): CardMode {
  const present = Children.toArray(children);
  return present.length > 0 && present.every(isListRowElement) ? 'list' : 'content';
}

export function Card({ title, action, mode, footer, children, style }: Props) {
  const isList = (mode ?? modeOf(children)) === 'list';
  const isLarge = useLargeText();
  return (
    <View style={[styles.card, isList && styles.list, style]}>
      {title ? (
        <View style={[styles.header, isLarge && styles.stacking, isList && styles.listHeader]}>
          <Text accessibilityRole="header" style={styles.title}>
            {keepDots(title)}
          </Text>
          {action ? (
            <View style={styles.action}>
              <Button
                label={action.label}
                accessibilityLabel={`${action.label}: ${title}`}
                onPress={action.onPress}
                variant="link"
                size="sm"
                labelAt="end"
              />
            </View>
          ) : null}
        </View>
      ) : null}
      <ContainedRows value={isList}>{children}</ContainedRows>
      {footer ? <Text style={[type.small, isList && styles.listFooter]}>{footer}</Text> : null}
    </View>
  );
}

/**
 * A list gives up ROW_INSET of its side padding, and header and footer add it back, so their text
 * still starts at space.lg.
 */
const styles = themedStyles(() => ({
  card: { ...surface, gap: space.md, padding: space.lg },
  list: { gap: 0, padding: space.lg - ROW_INSET },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.sm,
  },
  // The action may stand below the title.
  stacking: { flexWrap: 'wrap' },
  listHeader: { paddingHorizontal: ROW_INSET, paddingTop: space.md, paddingBottom: space.xs },
  title: { ...type.section, flexShrink: 1 },
  // The button is taller than the title and must not make the header taller.
  action: { marginVertical: -space.sm },
  listFooter: { paddingHorizontal: ROW_INSET, paddingTop: space.xs, paddingBottom: space.sm },
}));
