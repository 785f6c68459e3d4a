/*
 * Shows the date field empty, with a time, under review and with an error.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { DateField } from '@/ui/forms/date-field';
import { space } from '@/ui/theme/tokens';

/**
 * The confirm handler does nothing and the flags are constants, so the field stays unconfirmed
 * however often it is confirmed.
 */
const ask = { needsReview: true, confirmed: false, onConfirm: () => undefined };

export default function DateFieldPage() {
  // Months count from zero, so this is March 5, 2025 at 7:00 local time. The last three fields
  // share it, and a change in one shows in the others.
  const [start, setStart] = useState(new Date(2025, 2, 5, 7));
  const [due, setDue] = useState<Date>();
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <DateField label="Due" value={due} onChange={setDue} />
      <DateField label="Start" mode="datetime" value={start} onChange={setStart} />
      <DateField label="Receipt date" value={start} onChange={setStart} review={ask} />
      <DateField
        label="End date"
        value={start}
        onChange={setStart}
        error="End date must be on or after the start date."
      />
    </ScrollView>
  );
}
