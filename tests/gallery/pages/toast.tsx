/*
 * Offers a button for each way of raising a toast: plain, with an action, with long text, through
 * an undoable change, and while overlays are hidden. The heading prints the press count and the
 * receipt's state, so the effect of a toast's action shows on the page.
 */
import { useState } from 'react';
import { Pressable, View } from 'react-native';
import { Text } from '@/platform/text';
import { setOverlaysHidden } from '@/ui/feedback/overlays';
import { showToast } from '@/ui/feedback/toast';
import { runUndoable } from '@/ui/feedback/undo';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

export default function ToastPage() {
  const [pressed, setPressed] = useState(0);
  const [removed, setRemoved] = useState(false);

  // Each key is both the button's text and its React key, so it has to be unique. The buttons
  // appear in the order written here.
  const openers: Record<string, () => void> = {
    'Plain toast': () => showToast('Calendar synced'),
    'With an action': () =>
      showToast('Data merged', { label: 'Show', onPress: () => setPressed((count) => count + 1) }),
    'Long toast': () =>
      showToast(
        'The calendar could not be read, and the shifts stay as they were at the last sync',
        { label: 'Try again', onPress: () => {} },
      ),
    'Remove a receipt': () =>
      runUndoable({
        message: 'Receipt removed',
        apply: () => setRemoved(true),
        // Has to reverse `apply` exactly, so the heading goes from "gone" back to "here".
        onUndo: () => setRemoved(false),
      }),
    'Locked for a second': () => {
      // The toast is raised first, so the hiding meets one that was already asked for; overlays
      // return after a second.
      showToast('Calendar synced');
      setOverlaysHidden(true);
      setTimeout(() => setOverlaysHidden(false), 1000);
    },
  };

  return (
    <View style={{ padding: space.lg, gap: space.lg }}>
      <Text style={type.h2}>
        Pressed {pressed} times, receipt {removed ? 'gone' : 'here'}
      </Text>
      {Object.entries(openers).map(([label, open]) => (
        <Pressable key={label} accessibilityRole="button" onPress={open}>
          <Text style={type.body}>{label}</Text>
        </Pressable>
      ))}
    </View>
  );
}
