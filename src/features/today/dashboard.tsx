/*
 * Lays out the dashboard as one column of cards, with hardly any logic of its own. Dashboard asks
 * once for the coming shifts and shares the answer between the card near the top and the list
 * further down. The upper cards are mounted at once, the others when useDeferredMount turns true.
 * Cards without props look up their own data.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Screen } from '@/ui/components/screen';
import { useDeferredMount } from '@/ui/components/use-deferred-mount';
import { useLaunchIntent } from '@/ui/navigation/use-launch-intent';
import { useSyncNow } from '@/ui/use-sync-now';
import { NextShiftCard } from '../calendar/next-shift-card';
import { CalendarSyncedNote } from '../calendar/sources/calendar-synced-note';
import { useUpcomingGlance } from '../calendar/use-calendar-entries';
import { ReconnectBanner } from '../review/reconnect-banner';
import { SyncHoldNotice } from '../review/sync-hold-notice';
import { MileageThisMonth, MoneyAtAGlance } from './money-at-a-glance';
import { NeedsYou } from './needs-you';
import { OneTapMatches } from './one-tap-matches';
import { OverdueInvoices } from './overdue-invoices';
import { OwedByPayer, UnmatchedReceipts } from './receipt-cards';
import { Reimbursement } from './reimbursement';
import { UpcomingShifts } from './upcoming-shifts';

/** What matters now: the next shift, what needs the user, and what is owed. */
export function Dashboard() {
  useLaunchIntent();
  const { syncing, run } = useSyncNow();
  // Feeds both NextShiftCard and UpcomingShifts, so the two draw on the same answer. hero may be
  // absent, and the card is then given null.
  const glance = useUpcomingGlance(3);
  // What is below the screen's edge at first must not keep the top waiting.
  const isDrawn = useDeferredMount();
  // Pulling down starts a sync through run, and syncing tells the screen that it is under way.
  // Nothing here waits for the promise, so void drops it.
  return (
    <Screen refresh={{ refreshing: syncing, onRefresh: () => void run() }}>
      <CalendarSyncedNote />
      <ReconnectBanner />
      <SyncHoldNotice />
      <NextShiftCard hero={glance.hero ?? null} />
      <MoneyAtAGlance />
      <MileageThisMonth />
      <AddReceipt />
      <NeedsYou />
      {isDrawn ? (
        <>
          <Reimbursement />
          <OverdueInvoices />
          <OneTapMatches />
          <UpcomingShifts {...glance} />
          <UnmatchedReceipts />
          <OwedByPayer />
        </>
      ) : null}
    </Screen>
  );
}

/**
 * Both buttons push a receipt route. Quick add also carries a mode, which travels in params and
 * not in the path.
 */
function AddReceipt() {
  const router = useRouter();
  return (
    <ButtonRow primary="first">
      <Button
        label="Scan"
        icon="camera-outline"
        width="fill"
        onPress={() => router.push(pathTo('receipt', 'capture'))}
      />
      <Button
        label="Quick add"
        icon="add"
        variant="secondary"
        width="fill"
        onPress={() =>
          router.push({ pathname: pathTo('receipt', 'new'), params: { mode: 'quick' } })
        }
      />
    </ButtonRow>
  );
}
