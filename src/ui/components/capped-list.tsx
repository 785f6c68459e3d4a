import { useState } from 'react';
import { View } from 'react-native';
import { themedStyles } from '../theme/themed-styles';
import { Button } from './button';

const CAP = 5;
/** So many more rows at most are drawn at a time: hundreds would hold up a phone. */
const STEP = 50;

/** The first few of a list, and the button that shows or hides the rest where there is more. */
export function useCapped<Item>(items: readonly Item[], first = CAP) {
  const [more, setMore] = useState(0);
  const count = first + more;
  const hidden = items.length - count;
  const [label, next] =
    hidden <= 0
      ? ['Show less', 0]
      : hidden <= STEP
        ? [`Show all ${items.length}`, more + STEP]
        : [`Show ${STEP} more`, more + STEP];
  return {
    shown: items.slice(0, count),
    toggle:
      items.length > first ? <MoreButton label={label} onPress={() => setMore(next)} /> : null,
  };
}

/** Below the rows of a card of which it shows more or fewer. */
export function MoreButton(props: { label: string; onPress: () => void }) {
  return (
    <View style={styles.toggle}>
      <Button {...props} variant="ghost" size="sm" />
    </View>
  );
}

const styles = themedStyles(() => ({ toggle: { alignItems: 'center' } }));
