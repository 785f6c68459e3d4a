/*
 * Tries out buttons that change under the finger: one replaced after each press, one that opens
 * another page, and one that runs a slow action. The hospital count comes from the store, so it
 * rises when the editor saves.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Screen } from '@/ui/components/screen';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { type } from '@/ui/theme/text-styles';

const STEPS = ['Active', 'Approved', 'Paid', 'Closed'];

/**
 * One button takes the place of the last, and another opens an editor that closes when it saves.
 */
export default function OneTapPage() {
  const router = useRouter();
  const hospitals = useStore((state) => state.hospitals);
  const [step, setStep] = useState(0);
  // Undefined after the last step, which removes the button. Otherwise the name is also its key,
  // so React mounts a new button for each step and does not reuse the pressed one.
  const next = STEPS[step + 1];
  const { busy, run } = useBusyAction();
  const [sent, setSent] = useState(0);
  // The update takes the current count, as the one captured before the 300 ms wait may be out of
  // date.
  const send = async () => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    setSent((count) => count + 1);
  };

  return (
    <Screen>
      <Text style={type.h2}>
        {STEPS[step]}, {hospitals.length} hospitals
      </Text>
      {next ? <Button key={next} label={`Mark ${next}`} onPress={() => setStep(step + 1)} /> : null}
      <Button
        label="New hospital"
        variant="secondary"
        onPress={() => router.push('/one-tap-editor')}
      />
      <Button
        label={busy ? 'Sending' : `Sent ${sent} times`}
        variant="secondary"
        onPress={() => void run('send', send)}
      />
    </Screen>
  );
}
