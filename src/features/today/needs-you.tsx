/*
 * Collects in one card what waits for the user, and renders nothing when the counts come to zero.
 * NeedsYou calls its hooks, adds up their counts and then shows rows for the kinds that have
 * something. The sum and the rows must cover the same kinds: one left out of the sum could not
 * bring up the card on its own.
 */
import { plural } from '@/domain/text/phrases';
import { Card } from '@/ui/components/card';
import { ShiftsToAssign, useShiftsToAssign } from '../assignments/shifts-to-assign';
import { usePressingChanges } from '../calendar/use-calendar-entries';
import { CredentialAlertRow } from '../credentials/credential-alert-row';
import { useUrgentCredentialAlerts } from '../credentials/use-credentials';
import { DraftRows } from '../receipts/capture/draft-rows';
import { useDraftCounts } from '../receipts/use-receipts';
import { ShiftMovedAhead, useShiftsMovedAhead } from '../review/past-shift-notices';
import {
  AssignmentsToConfirm,
  ChangedShifts,
  PastSuggestions,
  ReviewRow,
} from '../review/review-rows';
import { useHasUnacceptedWork, useReviewCounts } from '../review/use-review-queue';

/** What waits for a decision. What is long past doesn't press, unless it reads like paid work. */
export function NeedsYou() {
  const { shifts, pastShifts, assignmentBlocks } = useReviewCounts();
  const hasPastWork = useHasUnacceptedWork();
  const { toConfirm, waiting } = useDraftCounts();
  const changes = usePressingChanges();
  const ahead = useShiftsMovedAhead();
  const credentials = useUrgentCredentialAlerts();
  const toAssign = useShiftsToAssign();
  // Five past suggestions count as 0 unless hasPastWork is true, and then as 5, both for the card
  // and for their row.
  const past = hasPastWork ? pastShifts : 0;
  // DraftRows and CredentialAlertRow take no props, so their counts serve only to decide whether
  // the card appears. A single waiting draft makes others 1, which is enough.
  const others = past + toAssign.length + toConfirm + waiting + credentials.length;
  // Must stay below the hooks, which React needs called in the same order on each render.
  if (changes.length + ahead.length + shifts + assignmentBlocks + others === 0) return null;
  return (
    <Card title="Needs you" mode="list">
      {changes.length > 0 ? <ChangedShifts entries={changes} /> : null}
      {ahead.map((entry) => (
        <ShiftMovedAhead key={entry.notice.id} entry={entry} />
      ))}
      {shifts > 0 ? (
        <ReviewRow
          title={plural(shifts, 'possible shift')}
          subtitle="Accept or ignore calendar events"
        />
      ) : null}
      {past > 0 ? <PastSuggestions count={past} /> : null}
      {assignmentBlocks > 0 ? <AssignmentsToConfirm count={assignmentBlocks} /> : null}
      {toAssign.length > 0 ? <ShiftsToAssign shifts={toAssign} /> : null}
      <DraftRows />
      <CredentialAlertRow />
    </Card>
  );
}
