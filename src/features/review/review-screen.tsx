/*
 * Connects the route to the review: its parameters choose the assignment and whether past events
 * start open, and finishing leaves the screen.
 */
import { pathTo } from '@/domain/paths';
import type { Id } from '@/domain/values/id';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { ReviewCandidates } from './review-candidates';

export function ReviewScreen() {
  const leave = useLeave(pathTo());
  const { assignmentId, past } = usePathParams<{ assignmentId?: Id; past?: string }>();
  return (
    <ReviewCandidates
      onDone={() => leave()}
      assignmentId={assignmentId}
      isForPast={past !== undefined}
    />
  );
}
