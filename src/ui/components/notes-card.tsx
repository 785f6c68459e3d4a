/*
 * Shows a record's notes as selectable text in a titled card, or nothing at all without notes to
 * show.
 */
import { Text } from '@/platform/text';
import { type } from '../theme/text-styles';
import { Card } from './card';

/** What the user noted about a record. */
export function NotesCard({ notes = '' }: { notes?: string }) {
  // Trimmed first, so that notes of nothing but spaces or line breaks leave no empty card.
  const text = notes.trim();
  if (!text) return null;
  return (
    <Card title="Notes">
      <Text selectable style={type.body}>
        {text}
      </Text>
    </Card>
  );
}
