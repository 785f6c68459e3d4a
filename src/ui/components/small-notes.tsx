import { Text } from '@/platform/text';
import { type } from '../theme/text-styles';

/** What is to be known about the figures above, each note in a line of its own. */
export function SmallNotes({ notes }: { notes: readonly string[] }) {
  return notes.map((note) => (
    <Text key={note} style={type.small}>
      {note}
    </Text>
  ));
}
