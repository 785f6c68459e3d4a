/*
 * Shows two titled groups of rows that cover toggles, plain values, an expandable row and action
 * rows. A toggle's change sets `lock` and raises a counter that the Changes row prints, so the
 * page itself tells how often the handler ran. Pressing Backup flips `open`, which adds or removes
 * the row right after it.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { space } from '@/ui/theme/tokens';

/**
 * An element that renders nothing, unlike the `null` of the closed Backup branch, which is no
 * element at all. A parent that only inspects its children can't see that this one comes out
 * empty.
 */
function Nothing() {
  return null;
}

export default function SectionPage() {
  const [lock, setLock] = useState(false);
  const [changes, setChanges] = useState(0);
  const [open, setOpen] = useState(false);

  // Both toggles share this handler, so a call from the disabled one would show in the Changes
  // count.
  const change = (value: boolean) => {
    setLock(value);
    setChanges(changes + 1);
  };

  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.xl }}>
      <Section title="Privacy" footer="The lock asks again after a minute away.">
        <SectionRow
          label="Require Fingerprint"
          detail="Asks for Fingerprint when you open Velno or come back to it."
          toggle={{ value: lock, onValueChange: change }}
        />
        <SectionRow
          label="Hide amounts"
          toggle={{ value: true, disabled: true, onValueChange: change }}
        />
        <SectionRow label="Changes" value={String(changes)} />
      </Section>
      <Section title="Account">
        <SectionRow label="Email" value="anna.lindqvist.locums@example.org" />
        <Nothing />
        <SectionRow
          label="Backup"
          detail="Last backed up on Mar 3 at 7:42 AM"
          expanded={open}
          onPress={() => setOpen(!open)}
        />
        {open ? <SectionRow label="Back up now" tone="action" onPress={() => {}} /> : null}
        <SectionRow label="Delete all data" tone="destructive" onPress={() => {}} />
      </Section>
    </ScrollView>
  );
}
