import { useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { pathTo } from '@/domain/paths';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { RulesStep } from './rules-step';
import { StepLayout } from './step-layout';

const STEPS = ['welcome', 'rules', 'connect'] as const;
type Step = (typeof STEPS)[number];

/** Ends the first steps: the shell then shows the tabs. */
function finish(): void {
  useStore.getState().setOnboarded(true);
}

function addShiftsByHand(): void {
  useStore.getState().setLaunchIntent('add-shift');
  finish();
}

/**
 * What a new user sees first. Every step can be left without doing anything. Each is a screen of its
 * own on top of the last, so that it moves as screens do, and back is a step back.
 */
export function OnboardingScreen() {
  const router = useRouter();
  const asked = useLocalSearchParams<{ step?: string }>().step;
  // Without a step beneath, the app has just started, and so do the steps.
  const [step] = useState<Step>(
    () => (router.canGoBack() && STEPS.find((known) => known === asked)) || 'welcome',
  );
  const setStep = (next: Step) =>
    router.push({ pathname: pathTo('onboarding'), params: { step: next } });
  return <OnboardingStep step={step} setStep={setStep} />;
}

function OnboardingStep({ step, setStep }: { step: Step; setStep: (step: Step) => void }) {
  switch (step) {
    case 'welcome':
      return (
        <StepLayout
          icon="medkit-outline"
          title="Get paid back for every shift"
          message="Velno turns your locum calendar and a pile of receipts into reimbursement reports, ready to send."
          onSkip={finish}
          actions={<Button label="Get started" onPress={() => setStep('rules')} />}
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
              subtitle="Snap a receipt; we link it to the right shift."
            />
            <ListRow
              icon="paper-plane-outline"
              title="Know what you're owed"
              subtitle="Track every reimbursement and close out assignments in minutes."
            />
          </Card>
        </StepLayout>
      );
    case 'rules':
      return <RulesStep onDone={() => setStep('connect')} />;
    case 'connect':
      return (
        <StepLayout
          icon="calendar-outline"
          title="Start with your calendar"
          onSkip={finish}
          actions={<Button label="Add shifts myself" onPress={addShiftsByHand} />}
        />
      );
  }
}
