import { pathTo } from '@/domain/paths';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { ReviewCandidates } from './review-candidates';

export function ReviewScreen() {
  const leave = useLeave(pathTo());
  /** Who comes for shifts that are over finds them unfolded. */
  const { past } = usePathParams<{ past?: 'open' }>();
  return <ReviewCandidates onDone={() => leave()} beginsWithPast={past === 'open'} />;
}
