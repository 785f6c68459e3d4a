/*
 * Opens three sheets over one page: a short one, one with two detents and a long list, and one
 * with a multiline input. A single `open` value decides which is visible, and their `onClose`
 * clears it. `onDismiss` is counted apart from that, so the heading shows how many dismissals were
 * reported rather than how many closes were asked for. Three more buttons use timers to change the
 * state at awkward moments of the filter sheet's life.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { Text, TextInput } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { Sheet } from '@/ui/components/sheet';
import { setOverlaysHidden } from '@/ui/feedback/overlays';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { radius, space } from '@/ui/theme/tokens';

/**
 * The assignment sheet lists these twice to get twelve rows. Names then repeat, which is why its
 * rows are keyed by index.
 */
const HOSPITALS = ['St. Mary', 'Presbyterian', 'Lovelace', 'University', 'Gallup', 'Taos'];

export default function SheetPage() {
  // One value instead of three flags, so two sheets can't be asked to show at once; `undefined`
  // means none.
  const [open, setOpen] = useState<'filter' | 'assignment' | 'note'>();
  const [gone, setGone] = useState(0);
  const close = () => setOpen(undefined);
  // Counts from the newest state, so dismissals reported close together each add one.
  const dismissed = () => setGone((times) => times + 1);

  // Both delays run from the press, so overlays are hidden from second 1 to second 2. `open` stays
  // 'filter' throughout, so the sheet is still meant to be visible when overlays come back.
  const lockForASecond = () => {
    setOpen('filter');
    setTimeout(() => setOverlaysHidden(true), 1_000);
    setTimeout(() => setOverlaysHidden(false), 2_000);
  };
  // The zero delay puts the close in a later task. Called right here, both updates would be
  // batched, the last would win, and the sheet would never be asked to open.
  const openAndCloseAtOnce = () => {
    setOpen('filter');
    setTimeout(close, 0);
  };
  // The close comes after 1,000 ms and the reopening at 1,100 ms, so the sheet has 100 ms of
  // leaving before it is wanted again. Keep that gap shorter than the exit, or this becomes a
  // plain second opening.
  const reopenInExit = () => {
    setOpen('filter');
    setTimeout(close, 1_000);
    setTimeout(() => setOpen('filter'), 1_100);
  };

  return (
    <Screen>
      <Text style={type.h2}>Dismissed {gone} times</Text>
      <Button label="Filter" onPress={() => setOpen('filter')} />
      <Button label="Pick an assignment" onPress={() => setOpen('assignment')} />
      <Button label="Write a note" onPress={() => setOpen('note')} />
      <Button label="Lock for a second" variant="secondary" onPress={lockForASecond} />
      <Button label="Change my mind" variant="secondary" onPress={openAndCloseAtOnce} />
      <Button label="Reopen while it leaves" variant="secondary" onPress={reopenInExit} />

      <Sheet visible={open === 'filter'} title="Filter" onClose={close} onDismiss={dismissed}>
        <ChipRow scroll>
          {HOSPITALS.map((name) => (
            <Chip key={name} label={name} selected={name === 'Lovelace'} />
          ))}
        </ChipRow>
        <Text style={type.body}>Shows the shifts of one hospital.</Text>
        <Button label="Done" onPress={close} />
      </Sheet>

      <Sheet
        visible={open === 'assignment'}
        title="Assignment"
        detents={['medium', 'large']}
        onClose={close}
        onDismiss={dismissed}
      >
        <ScrollView>
          {[...HOSPITALS, ...HOSPITALS].map((name, index) => (
            <ListRow
              key={index}
              icon="business"
              title={name}
              subtitle="Mar 4 to Mar 9"
              onPress={close}
            />
          ))}
        </ScrollView>
      </Sheet>

      <Sheet visible={open === 'note'} title="Note" onClose={close} onDismiss={dismissed}>
        <TextInput
          accessibilityLabel="Note"
          multiline
          style={{
            ...type.body,
            minHeight: 120,
            padding: space.md,
            borderWidth: 1,
            borderRadius: radius.md,
            borderColor: colors.border,
          }}
        />
        <Button label="Save note" onPress={close} />
      </Sheet>
    </Screen>
  );
}
