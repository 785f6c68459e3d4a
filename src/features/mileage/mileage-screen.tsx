/*
 * Lists the trips under a header with this month's deduction and the entry to the drives. The
 * header belongs to the list, so it scrolls away with the rows and also stands above the empty
 * state. Tapping to add a trip leads to the trip's own route, and the list draws what `useTrips`
 * gives it.
 */
import { useRouter } from 'expo-router';
import { View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { NOT_TAX_ADVICE } from '@/domain/printing/disclaimers';
import type { Trip } from '@/domain/records/trip';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { AmountLine } from '@/ui/components/amount-line';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { Fab } from '@/ui/components/fab';
import { RecyclingList, RowGap } from '@/ui/components/recycling-list';
import { Screen } from '@/ui/components/screen';
import { useFabClearance } from '@/ui/components/use-fab-clearance';
import { useFabHideOnScroll } from '@/ui/components/use-fab-hide-on-scroll';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { DrivesEntryRow } from '../drives/drives-entry-row';
import { TripRow } from './trip-row';
import { useMileageThisMonth, useTrips } from './use-trips';

/** The business trips that the user drove, and what those of this month deduct. */
export function MileageScreen() {
  const router = useRouter();
  const trips = useTrips();
  const { hidden, scrollHandlers } = useFabHideOnScroll(trips);
  const paddingBottom = useFabClearance();
  // Shared by the empty state and the floating button, of which only one is there at a time. The
  // id "new" is what the trip editor takes for a trip that has no record yet.
  const add = () => router.push(pathTo('trip', 'new'));
  // The list does its own scrolling, so the screen's is turned off. Its scroll handlers go with
  // `hidden` to the floating button, and its bottom padding comes from `useFabClearance`, to keep
  // the last row clear of that button.
  return (
    <Screen scroll={false}>
      <RecyclingList
        data={trips}
        keyExtractor={({ id }) => id}
        renderItem={drawTrip}
        ItemSeparatorComponent={RowGap}
        ListHeaderComponent={
          <View style={styles.header}>
            <ThisMonth />
            <DrivesEntryRow />
          </View>
        }
        ListEmptyComponent={
          <EmptyState
            icon="car-outline"
            title="No trips yet"
            message="Log drives to hospitals and clinics to deduct them at the IRS rate."
            action={{ label: 'Log a trip', icon: 'add', onPress: add }}
          />
        }
        contentContainerStyle={{ padding: space.lg, paddingBottom }}
        {...scrollHandlers}
      />
      {trips.length > 0 ? <Fab icon="add" label="Add trip" hidden={hidden} onPress={add} /> : null}
    </Screen>
  );
}

/** One function for all draws, so that a row is drawn again only when its own trip changes. */
function drawTrip({ item }: { item: Trip }) {
  return <TripRow trip={item} />;
}

/**
 * Reads the month's sums through its own hook, apart from the list's data. The notes on rates
 * stand between the two fixed sentences, and without any those two simply follow each other.
 */
function ThisMonth() {
  const { trips, miles, deductionCents, rateNotes } = useMileageThisMonth();
  return (
    <Card title="This month" mode="content">
      <AmountLine label={`${plural(trips, 'trip')} · ${miles} mi`} cents={deductionCents} />
      <Text style={type.small}>
        {['Valued at the IRS standard business mileage rate.', ...rateNotes, NOT_TAX_ADVICE].join(
          ' ',
        )}
      </Text>
    </Card>
  );
}

/**
 * Separators stand only between rows, so the header brings its own gap to the first one.
 */
const styles = themedStyles(() => ({
  header: { gap: space.md, paddingBottom: space.lg },
}));
