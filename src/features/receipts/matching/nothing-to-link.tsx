import { EmptyState } from '@/ui/components/empty-state';

/** Takes a receipt off the list of those to match. */
export const DISMISS = { label: 'Not for any assignment', icon: 'eye-off-outline' } as const;

/** In place of shifts, for a refund or a receipt of nothing: there is no amount to give to one. */
export function NothingToLink({ onDismiss }: { onDismiss?: () => void }) {
  return (
    <EmptyState
      size="inline"
      icon="receipt-outline"
      title="Nothing to link"
      message="Only a receipt above $0 can belong to a shift."
      secondaryAction={onDismiss && { ...DISMISS, onPress: onDismiss }}
    />
  );
}
