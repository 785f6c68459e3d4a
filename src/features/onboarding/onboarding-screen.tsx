/*
 * Runs the first steps of a new user as a stack of screens, where each screen shows one step and
 * the next is pushed with its name as a parameter. `useSteps` holds the ways onward, and the step
 * components call back into it or into `finish`. Scans and permission checks answer later, so the
 * moves that follow them first check that this screen is still in focus. The flow ends when the
 * store is marked as onboarded.
 */
import { useNavigation, useRouter } from 'expo-router';
import { useState } from 'react';
import { reviewCounts, scanFindings } from '@/domain/calendar/review-rules';
import { pathTo } from '@/domain/paths';
import { emailForwardingEnabled } from '@/services/config';
import { canAskForNotifications } from '@/services/notifications/local-channel';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { haptic } from '@/ui/feedback/haptic';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { readReviewQueue, useReviewPresence } from '../review/use-review-queue';
import { ConnectStep, FeedStep } from './connect-steps';
import { NotificationsStep } from './notifications-step';
import { RulesStep } from './rules-step';
import { NoShiftsStep, ReviewStep, ScanFailedStep } from './scan-steps';
import { StepLayout } from './step-layout';

/**
 * Serves as both the type and the runtime list: a step name that comes in as a path parameter is
 * looked up here before it is used.
 */
const STEPS = [
  'welcome',
  'rules',
  'connect',
  'feed',
  'scan-failed',
  'review',
  'review-assignment',
  'no-shifts',
  'notifications',
] as const;
type Step = (typeof STEPS)[number];

/**
 * `satisfies` makes a further kind of finding a type error until it is given a step.
 */
const STEP_AFTER_SCAN = {
  shifts: 'review',
  'assignment-blocks': 'review-assignment',
  nothing: 'no-shifts',
} as const satisfies Record<ReturnType<typeof scanFindings>, Step>;

/** Ends the first steps: the shell then shows the tabs. */
function finish(): void {
  useStore.getState().setOnboarded(true);
}

function addShiftsByHand(): void {
  // The intent has to be stored before `finish`, so that it is already there when the tabs take
  // over.
  useStore.getState().setLaunchIntent('add-shift');
  finish();
}

/**
 * What a new user sees first. Every step can be left without doing anything. Each is a screen of
 * its own on top of the last, so that it moves as screens do, and back is a step back.
 */
export function OnboardingScreen() {
  useReviewPresence();
  const router = useRouter();
  // The parameter counts only when the screen mounts, so a screen keeps its step while others come
  // on top. An unknown name, or `review` asked for with nothing beneath, ends in `welcome`.
  const asked = usePathParams<{ step?: string }>().step;
  // Without a step beneath, the app has just started, and so do the steps.
  const [step] = useState<Step>(
    () => (router.canGoBack() && STEPS.find((known) => known === asked)) || 'welcome',
  );
  return <OnboardingStep step={step} />;
}

function OnboardingStep({ step }: { step: Step }) {
  const { goTo, goBack, showScanResults, afterCalendar } = useSteps();
  const outcomes = { onScanned: showScanResults, onScanFailed: () => goTo('scan-failed') };
  switch (step) {
    case 'welcome':
      return <WelcomeStep onDone={() => goTo('rules')} />;
    case 'rules':
      return <RulesStep onDone={() => goTo('connect')} />;
    case 'connect':
      return (
        <ConnectStep
          outcomes={outcomes}
          onFeed={() => goTo('feed')}
          onAddByHand={addShiftsByHand}
          onSkip={finish}
        />
      );
    case 'feed':
      return <FeedStep outcomes={outcomes} onBack={goBack} onSkip={finish} />;
    case 'scan-failed':
      return <ScanFailedStep onScanned={showScanResults} onContinue={afterCalendar} />;
    case 'review':
      return <ReviewStep title="Review shifts" onDone={afterCalendar} />;
    case 'review-assignment':
      return <ReviewStep title="Confirm assignment" onDone={afterCalendar} />;
    case 'no-shifts':
      return (
        <NoShiftsStep
          outcomes={outcomes}
          onAddByHand={() => {
            // The tabs may still be a step away, as notifications can come first; the intent waits
            // in the store until then.
            useStore.getState().setLaunchIntent('add-shift');
            afterCalendar();
          }}
          onContinue={afterCalendar}
        />
      );
    case 'notifications':
      return <NotificationsStep onDone={finish} />;
  }
}

/** What leads on from a step. A calendar may answer when the user has long gone elsewhere. */
function useSteps() {
  const router = useRouter();
  const navigation = useNavigation();
  const goTo = (step: Step) => {
    // Without this, a scan that ends after the user has gone back or on would push a step over the
    // screen they are on now.
    if (!navigation.isFocused()) return;
    router.push({ pathname: pathTo('onboarding'), params: { step } });
  };
  const showScanResults = () => {
    // Checked here as well as in `goTo`, so that a late scan doesn't set off the haptic either.
    if (!navigation.isFocused()) return;
    haptic('success');
    // Reads the store at the moment of the call, since a scan may have changed it after this
    // callback was rendered.
    const counts = reviewCounts(readReviewQueue(), useStore.getState().assignmentSuggestions);
    goTo(STEP_AFTER_SCAN[scanFindings(counts)]);
  };
  /** Once there is a calendar. The last step is left out where the system wouldn't ask any more. */
  const afterCalendar = () => {
    const next = (canAsk: boolean) => {
      if (canAsk) goTo('notifications');
      else if (navigation.isFocused()) finish();
    };
    // A check that fails counts as not being able to ask, so the user gets through instead of
    // being stuck on this step.
    canAskForNotifications().then(next, () => next(false));
  };
  return { goTo, goBack: router.back, showScanResults, afterCalendar };
}

function WelcomeStep({ onDone }: { onDone: () => void }) {
  return (
    <StepLayout
      icon="medkit-outline"
      title="Get paid back for every shift"
      message="Velno turns your locum calendar and a pile of receipts into reimbursement reports, ready to send."
      onSkip={finish}
      actions={<Button label="Get started" onPress={onDone} />}
    >
      <Card>
        <ListRow
          icon="calendar-outline"
          title="Shifts find you"
          subtitle="We spot work shifts in your calendar and skip the dentist."
        />
        <ListRow
          icon="receipt-outline"
          title="Receipts match themselves"
          subtitle={`${emailForwardingEnabled ? 'Snap or forward' : 'Snap'} a receipt; we link it to the right shift.`}
        />
        <ListRow
          icon="paper-plane-outline"
          title="Know what you're owed"
          subtitle="Track every reimbursement and close out assignments in minutes."
        />
      </Card>
    </StepLayout>
  );
}
