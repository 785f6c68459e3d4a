import { pathTo } from '@/domain/paths';
import { useLeave } from '@/ui/navigation/use-leave';
import { ReviewCandidates } from './review-candidates';

export function ReviewScreen() {
  const leave = useLeave(pathTo());
  return <ReviewCandidates onDone={() => leave()} />;
}
