/*
 * Draws the callout once without a tone and then as primary, info, success, warn and danger, with
 * the body left out, given as one string or given as a list. The two callouts that can be pressed
 * write to one answer, which the heading shows, so a press has a visible result.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { Text } from '@/platform/text';
import { Callout } from '@/ui/components/callout';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

export default function CalloutPage() {
  const [answer, setAnswer] = useState('none');
  // Dismissal goes one way: nothing on the page sets this back to true, so the danger callout
  // stays away until the page mounts again.
  const [shown, setShown] = useState(true);

  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.md }}>
      <Text style={type.h2}>Answer: {answer}</Text>
      <Callout title="Nothing leaves this phone" />
      <Callout tone="primary" title="Add a rate" body="Velno then fills in what you are owed." />
      <Callout
        tone="info"
        title="Your calendar changed"
        body={['Tue, Mar 4 now starts at 7 AM.', 'Wed, Mar 5 was removed.', 'Nothing else moved.']}
      />
      <Callout tone="success" title="All receipts are linked" />
      <Callout
        tone="warn"
        title="Google Calendar needs you to sign in again"
        body="New shifts don't arrive until then."
        accessibilityHint="Opens the calendar settings"
        onPress={() => setAnswer('sign in')}
      />
      {shown ? (
        <Callout
          tone="danger"
          title="Your Texas license expires in 12 days"
          body="Renewal takes up to 10 days."
          onPress={() => setAnswer('renew')}
          onDismiss={() => setShown(false)}
          dismissLabel="Dismiss the license notice"
        />
      ) : null}
    </ScrollView>
  );
}
