/*
 * Shows two swipeable rows over a list of three shifts and prints the last action done. Swipe
 * actions and a plain press go through `tell`, so the heading names both the action and the shift
 * it hit. Next records moves the window one shift on while the two rows stay mounted, and Same
 * records returns it to the start.
 */
import { useState } from 'react';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { SwipeableRow, type SwipeAction } from '@/ui/components/swipeable-row';
import { type } from '@/ui/theme/text-styles';

const SHIFTS = [
  { id: 'a', title: 'St. Mary, night', subtitle: 'Tue, Mar 4, 7 PM to 7 AM' },
  { id: 'b', title: 'Lovelace, day', subtitle: 'Wed, Mar 5, 7 AM to 7 PM' },
  { id: 'c', title: 'Gallup, 24-hour call', subtitle: 'Sat, Mar 8, 8 AM' },
];

export default function SwipeableRowPage() {
  const [done, setDone] = useState('nothing');
  const [first, setFirst] = useState(0);
  // Returns a handler instead of acting at once: `tell('accept', 'Lovelace, day')` sets "accept
  // Lovelace, day" only when it is called.
  const tell = (what: string, title: string) => () => setDone(`${what} ${title}`);

  return (
    <Screen>
      <Text style={type.h2}>Did: {done}</Text>
      {/* As a list does it: the row stays, its record changes. */}
      {[0, 1].map((place) => {
        // The remainder wraps the window round. With `first` at 2, place 0 takes index 2 (Gallup)
        // and place 1 takes 3 % 3 = 0 (St. Mary).
        const shift = SHIFTS[(first + place) % SHIFTS.length];
        // The index stays within the list, so this check only serves the type.
        if (!shift) return null;
        const accept: SwipeAction = {
          label: 'Accept',
          icon: 'checkmark',
          tone: 'success',
          accessibilityLabel: 'Accept shift',
          onPress: tell('accept', shift.title),
        };
        const ignore: SwipeAction = {
          label: 'Ignore and remember',
          icon: 'eye-off',
          tone: 'neutral',
          onPress: tell('ignore', shift.title),
        };
        // The key is the place, so React keeps the row when its shift changes; `id` is what tells
        // the row that it now holds another record. Only the first place has a leading action.
        return (
          <SwipeableRow
            key={place}
            id={shift.id}
            leading={place === 0 ? accept : undefined}
            trailing={ignore}
          >
            {(accessibility) => (
              <ListRow
                icon="calendar"
                title={shift.title}
                subtitle={shift.subtitle}
                onPress={tell('open', shift.title)}
                {...accessibility}
              />
            )}
          </SwipeableRow>
        );
      })}
      <Button label="Next records" variant="secondary" onPress={() => setFirst(first + 1)} />
      <Button label="Same records" variant="secondary" onPress={() => setFirst(0)} />
    </Screen>
  );
}
