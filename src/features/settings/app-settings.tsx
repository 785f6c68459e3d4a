import { emailForwardingEnabled } from '@/services/config';
import { useStore } from '@/store/store';
import { AppearanceSetting } from '@/ui/components/appearance-setting';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { haptic } from '@/ui/feedback/haptic';
import { EmailForwardingSetting } from './email-forwarding-setting';

export function AppSettings() {
  const hapticsEnabled = useStore((state) => state.hapticsEnabled);
  const setHapticsEnabled = useStore((state) => state.setHapticsEnabled);
  return (
    <Section title="App" footer="A System theme follows your device's light or dark setting.">
      {emailForwardingEnabled ? <EmailForwardingSetting /> : null}
      <AppearanceSetting />
      <SectionRow
        label="Haptics"
        detail="A light tap when you select, save or link, and a stronger one before deleting"
        toggle={{
          value: hapticsEnabled,
          onValueChange(value) {
            setHapticsEnabled(value);
            if (value) haptic('selection');
          },
        }}
      />
    </Section>
  );
}
