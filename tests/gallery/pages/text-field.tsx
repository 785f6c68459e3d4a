/*
 * Lays out the text fields in their variants: search, placeholder, prefix, large size, side by
 * side, error, multiline and awaiting review. The search and title fields are controlled by page
 * state. The others have at most a default value, so their text stays inside the field.
 */
import { useState } from 'react';
import { ScrollView, View } from 'react-native';
import { SearchField } from '@/ui/forms/search-field';
import { TextField } from '@/ui/forms/text-field';
import { space } from '@/ui/theme/tokens';

/**
 * A review that can't be settled: `confirmed` is fixed and confirming does nothing, so the fields
 * given this keep asking.
 */
const ask = { needsReview: true, confirmed: false, onConfirm: () => undefined };

export default function TextFieldPage() {
  const [title, setTitle] = useState('');
  const [searched, setSearched] = useState('uber');
  // Backs the Merchant field's review, the one here that can change: confirming sets it, and
  // nothing on the page sets it back.
  const [confirmed, setConfirmed] = useState(false);
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <SearchField label="Search receipts" value={searched} onChange={setSearched} />
      <TextField label="Title" placeholder="Night shift" value={title} onChangeText={setTitle} />
      <TextField
        label="Merchant"
        defaultValue="Harbor Inn"
        review={{ needsReview: true, confirmed, onConfirm: () => setConfirmed(true) }}
      />
      <TextField label="Amount" prefix="$" size="hero" defaultValue="148.20" review={ask} />
      <View style={{ flexDirection: 'row', gap: space.md }}>
        <View style={{ flex: 1 }}>
          <TextField label="Rate per hour" prefix="$" placeholder="0.00" />
        </View>
        <View style={{ flex: 1 }}>
          <TextField label="Payment due after (days)" placeholder="30" review={ask} />
        </View>
      </View>
      <TextField label="Hospital state" defaultValue="GX" error="Fix the hospital state to save." />
      <TextField
        label="Notes"
        multiline
        defaultValue="Badge at the east entrance. Parking is paid back, up to $25 a day."
      />
    </ScrollView>
  );
}
