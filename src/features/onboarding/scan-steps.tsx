import { Stack } from 'expo-router';
import { useState } from 'react';
import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import { sourceConnectionsOf } from '@/domain/calendar/connection/source-connections';
import { syncWithoutWaiting } from '@/services/calendars/calendar-settings';
import { config } from '@/services/config';
import { reportHandled } from '@/services/error-reports/reporter';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { HeaderButton } from '@/ui/components/header-button';
import { haptic } from '@/ui/feedback/haptic';
import { ReviewCandidates } from '../review/review-candidates';
import { StepLayout } from './step-layout';

type ScanFailedProps = { onScanned: () => void; onContinue: () => void };

export function ScanFailedStep({ onScanned, onContinue }: ScanFailedProps) {
  const [busy, setBusy] = useState(false);
  const retry = async () => {
    setBusy(true);
    try {
      await retryScan();
      onScanned();
    } catch (error) {
      const detail = { event: 'round', operation: 'onboardingRescan' };
      reportHandled(error, { area: 'calendarSync', level: 'warning', detail });
      haptic('error');
    } finally {
      setBusy(false);
    }
  };
  return (
    <StepLayout
      icon="cloud-offline-outline"
      title="Connected, but the scan didn't finish"
      message="Your calendar is connected. We couldn't look through it for shifts just now, so check your internet connection and try again. If you carry on, we'll keep scanning in the background."
      actions={
        <>
          <Button label="Scan again" loading={busy} onPress={() => void retry()} />
          <Button
            label="Continue without scanning"
            variant="ghost"
            disabled={busy}
            onPress={onContinue}
          />
        </>
      }
    />
  );
}

/** A source that needs a new sign-in is not asked at all, which is no success either. */
async function retryScan(): Promise<void> {
  await syncWithoutWaiting();
  const sources = sourceConnectionsOf(useStore.getState().calendar);
  if (!sources.some((source) => connectionStateOf(source) === 'connected')) {
    throw new Error('No connected calendar could be read');
  }
}

export function ReviewStep({ title, onDone }: { title: string; onDone: () => void }) {
  return (
    <>
      <Stack.Screen
        options={{
          headerShown: true,
          title,
          headerBackVisible: false,
          headerLeft: () => null,
          headerRight: () => (
            <HeaderButton label="Later" accessibilityLabel="Review later" onPress={onDone} />
          ),
        }}
      />
      <ReviewCandidates onDone={onDone} />
    </>
  );
}

type NoShiftsProps = { onAddByHand: () => void; onContinue: () => void };

export function NoShiftsStep({ onAddByHand, onContinue }: NoShiftsProps) {
  const months = Math.round(config.syncWindowDays.future / 30);
  return (
    <StepLayout
      icon="calendar-clear-outline"
      title="No shifts found yet"
      message={`Nothing in the next ${months} months looks like a shift. Add one yourself, and we'll keep watching your calendar for new ones.`}
      actions={
        <>
          <Button label="Add a shift" onPress={onAddByHand} />
          <Button label="Not now" variant="ghost" onPress={onContinue} />
        </>
      }
    />
  );
}
