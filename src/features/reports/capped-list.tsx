import { useState } from 'react';
import { View } from 'react-native';
import { Button } from '@/ui/components/button';
import { themedStyles } from '@/ui/theme/themed-styles';

const CAP = 5;

/** The first few of a list, and the button that shows or hides the rest where there is more. */
export function useCapped<Item>(items: readonly Item[]) {
  const [isExpanded, setExpanded] = useState(false);
  const isLong = items.length > CAP;
  return {
    shown: isExpanded ? items : items.slice(0, CAP),
    toggle: isLong ? (
      <View style={styles.toggle}>
        <Button
          label={isExpanded ? 'Show less' : `Show all ${items.length}`}
          variant="ghost"
          size="sm"
          onPress={() => setExpanded(!isExpanded)}
        />
      </View>
    ) : null,
  };
}

const styles = themedStyles(() => ({ toggle: { alignItems: 'center' } }));
