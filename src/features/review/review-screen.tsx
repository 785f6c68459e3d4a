import { pathTo } from '@/domain/paths';
import { plural } from '@/domain/text/phrases';
import { showToast } from '@/ui/feedback/toast';
import { useLeave } from '@/ui/navigation/use-leave';
import { ReviewCandidates } from './review-candidates';

export function ReviewScreen() {
  const leave = useLeave(pathTo());
  return (
    <ReviewCandidates
      onDone={(added) => {
        leave();
        // The next shifts, which the Today tab lists, may be others.
        if (added > 0) showToast(`${plural(added, 'shift')} added`);
      }}
    />
  );
}
