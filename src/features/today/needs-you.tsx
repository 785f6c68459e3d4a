import { plural } from '@/domain/text/phrases';
import { Card } from '@/ui/components/card';
import { DraftRows } from '../receipts/capture/draft-rows';
import { useDraftCounts } from '../receipts/use-receipts';
import { AssignmentsToConfirm, ReviewRow } from '../review/review-rows';
import { useReviewCounts } from '../review/use-review-queue';

/** What waits for a decision. What is long past doesn't press. */
export function NeedsYou() {
  const { shifts, assignmentBlocks } = useReviewCounts();
  const { toConfirm, waiting } = useDraftCounts();
  if (shifts + assignmentBlocks + toConfirm + waiting === 0) return null;
  return (
    <Card title="Needs you" mode="list">
      {shifts > 0 ? (
        <ReviewRow
          title={plural(shifts, 'possible shift')}
          subtitle="Accept or ignore calendar events"
        />
      ) : null}
      {assignmentBlocks > 0 ? <AssignmentsToConfirm count={assignmentBlocks} /> : null}
      <DraftRows />
    </Card>
  );
}
