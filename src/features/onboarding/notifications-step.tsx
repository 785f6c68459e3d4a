import { useState } from 'react';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { requestNotificationPermission } from '@/services/notifications/local-channel';
import { Button } from '@/ui/components/button';
import { StepLayout } from './step-layout';

const failed = reportHandledAs('notifications', {
  level: 'warning',
  detail: { operation: 'requestPermission' },
});

/** Asks for alerts when the user has just seen what they would be about. */
export function NotificationsStep({ onDone }: { onDone: () => void }) {
  const [busy, setBusy] = useState(false);
  // It stays busy: whatever the answer, the first steps are over.
  const ask = async () => {
    setBusy(true);
    await requestNotificationPermission().catch(failed);
    onDone();
  };
  return (
    <StepLayout
      icon="notifications-outline"
      title="Know when a new shift appears"
      message="We'll let you know when your calendar has a shift to confirm or a receipt is waiting to be matched. You choose what else in Settings."
      actions={
        <>
          <Button label="Turn on notifications" loading={busy} onPress={() => void ask()} />
          <Button label="Not now" variant="ghost" disabled={busy} onPress={onDone} />
        </>
      }
    />
  );
}
