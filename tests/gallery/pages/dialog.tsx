/*
 * Opens dialogs from a list of buttons and shows which answer came back. Each entry in the table
 * pairs a label with a function, and handlers that report do so through the answer in the heading.
 * The backup entry goes through the busy hook instead, whose current label is shown below the
 * heading.
 */
import { useState } from 'react';
import { Pressable, View } from 'react-native';
import { Text } from '@/platform/text';
import { showDialog } from '@/ui/feedback/dialog';
import { setOverlaysHidden } from '@/ui/feedback/overlays';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

/**
 * Thirty copies of a 55-character sentence make 1,650 characters, meant to outgrow a dialog.
 */
const LONG = 'These receipts stay on this phone until you send them. '.repeat(30);

export default function DialogPage() {
  const [answer, setAnswer] = useState('nothing yet');
  const { busy, run } = useBusyAction();

  const remove = () =>
    showDialog('Delete this shift?', 'Its receipts stay, without a shift.', [
      { text: 'Cancel', style: 'cancel', onPress: () => setAnswer('cancelled') },
      { text: 'Delete', style: 'destructive', onPress: () => setAnswer('deleted') },
    ]);

  // The keys are button labels and React keys at once, and the buttons appear in the order written
  // here. Answers without a handler, such as Cancel on the import dialog, leave the heading
  // unchanged.
  const openers: Record<string, () => void> = {
    'Plain dialog': () => showDialog('Saved to your phone'),
    'Delete a shift': remove,
    'Two dialogs in a row': () => {
      showDialog('First');
      // Asked for in the same tick as the first, before anyone can have answered that one.
      showDialog('Second');
    },
    'Three answers': () =>
      showDialog('Import this file?', 'It holds 214 records.', [
        { text: 'Merge with my data', onPress: () => setAnswer('merged') },
        { text: 'Replace my data', style: 'destructive', onPress: () => setAnswer('replaced') },
        { text: 'Cancel', style: 'cancel' },
      ]),
    'One after the other': () =>
      showDialog('Export your data?', undefined, [
        { text: 'Export', onPress: () => showDialog('Exported') },
      ]),
    'Long text': () => showDialog('Before you go on', LONG),
    'Back up': () =>
      run('backup', async () => {
        // Rejects on each run, so the failure path of the busy hook is what this entry exercises.
        throw new Error('The phone is full.');
      }),
    'Locked for a second': () => {
      remove();
      // The dialog is requested first, so overlays get hidden while it is due to show. The timer
      // is not tied to the page, so they come back after a second even if the page has gone.
      setOverlaysHidden(true);
      setTimeout(() => setOverlaysHidden(false), 1000);
    },
  };

  return (
    <View style={{ padding: space.lg, gap: space.lg }}>
      <Text style={type.h2}>Answer: {answer}</Text>
      <Text style={type.small}>{busy ? `Busy with ${busy}` : 'Idle'}</Text>
      {Object.entries(openers).map(([label, open]) => (
        <Pressable key={label} accessibilityRole="button" onPress={open}>
          <Text style={type.body}>{label}</Text>
        </Pressable>
      ))}
    </View>
  );
}
