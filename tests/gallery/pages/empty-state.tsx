/*
 * Shows the empty state at its default size with two actions, and inline within a card with one
 * action that is loading. The page has no state, so the loading action never finishes.
 */
import { ScrollView } from 'react-native';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { space } from '@/ui/theme/tokens';

/**
 * Shared by the actions, which are here for their looks: a press changes nothing.
 */
const nothing = () => {};

export default function EmptyStatePage() {
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <EmptyState
        icon="calendar-outline"
        title="No shifts yet"
        message="Connect the calendar your schedule is in, and Velno finds your shifts by itself."
        action={{ label: 'Connect a calendar', icon: 'add', onPress: nothing }}
        secondaryAction={{ label: 'Add a shift by hand', onPress: nothing }}
      />
      <Card title="Receipts">
        <EmptyState
          size="inline"
          icon="receipt-outline"
          title="No receipts in March"
          message="Photos and forwarded e-mails land here."
          action={{ label: 'Add receipt', loading: true, onPress: nothing }}
        />
      </Card>
    </ScrollView>
  );
}
