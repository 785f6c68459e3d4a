/*
 * Shows three token fields: one with validation and a hint, one that starts empty with a
 * placeholder, and one with an entry marked as pending. Each keeps its list in page state. Save
 * words goes through the first field's handle and prints the list it returns.
 */
import { useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { TokenField, type TokenFieldHandle } from '@/ui/forms/token-field';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

/**
 * Returns a message to refuse an entry and `undefined` to accept it: "ER" passes, "ER2" is
 * refused.
 */
const noDigits = (entry: string) =>
  /\d/.test(entry) ? `“${entry}” holds a digit. Use words only.` : undefined;

export default function TokenFieldPage() {
  const [words, setWords] = useState(['ER', 'Hospitalist']);
  const [people, setPeople] = useState([
    'ana@harborhealth.example',
    'billing@northsidestaffing.example',
  ]);
  const [empty, setEmpty] = useState<string[]>([]);
  const [saved, setSaved] = useState<string[]>([]);
  // Saving uses the list that `commit()` returns, not `words`: state set during a press is only
  // visible after the next render, so `words` would still be the old list there.
  const field = useRef<TokenFieldHandle>(null);
  return (
    <ScrollView
      contentContainerStyle={{ padding: space.lg, gap: space.lg }}
      keyboardShouldPersistTaps="handled"
    >
      <TokenField
        ref={field}
        label="Words in your shift titles"
        value={words}
        onChange={setWords}
        validate={noDigits}
        hint="Events with one of these words count as shifts."
      />
      <Button label="Save words" onPress={() => setSaved(field.current?.commit() ?? [])} />
      <Text style={type.small}>Saved: {saved.join(' + ') || 'nothing'}</Text>
      <TokenField label="Hospitals" value={empty} onChange={setEmpty} placeholder="Mercy General" />
      <TokenField
        label="Share with"
        value={people}
        onChange={setPeople}
        pending={['billing@northsidestaffing.example']}
      />
    </ScrollView>
  );
}
