import { EmptyState } from '@/ui/components/empty-state';

/** Takes a receipt off the list of those to match. */
export const DISMISS = { label: 'Not for any assignment', icon: 'eye-off-outline' } as const;

/** In place of shifts, for a receipt of nothing: there is no amount to give to one. */
export function NothingToLink({ onDismiss }: { onDismiss?: () => void }) {
  return (
    <EmptyState
      size="inline"
      icon="receipt-outline"
      title="Nothing to link"
      message="A receipt of $0 can’t belong to a shift."
      secondaryAction={onDismiss && { ...DISMISS, onPress: onDismiss }}
    />
  );
}
