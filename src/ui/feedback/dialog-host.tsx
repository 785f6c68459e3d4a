/*
 * Shows the one dialog held in the slot of `dialog.ts` as a modal card, and hands the user's
 * answer back to that module. The host keeps no state of its own: filling the slot makes the card
 * appear, and emptying it takes the card down. A press goes through `Answer` to `answerDialog`,
 * the system's back button to `dismissDialog`; both empty the slot before an action runs, so the
 * action can open the next dialog in the same host.
 */
import { Modal, Pressable, ScrollView, View } from 'react-native';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { hit, radius, space } from '../theme/tokens';
import {
  answerDialog,
  dismissDialog,
  useDialogSlot,
  type Dialog,
  type DialogButton,
} from './dialog';
import { useOverlaysHidden } from './overlays';

const MOST_BUTTONS_IN_A_ROW = 2;

/** Draws the dialog that `showDialog` has opened. The root layout places it once. */
export function DialogHost() {
  const dialog = useDialogSlot((slot) => slot.dialog);
  const hidden = useOverlaysHidden();
  // While overlays are hidden the slot keeps its dialog, unanswered, so the same one is drawn
  // again afterwards.
  if (!dialog || hidden) return null;

  // The two buttons of `confirmDelete` share a row, since 2 > 2 is false; a third would put them
  // all in a column.
  const stacked = dialog.buttons.length > MOST_BUTTONS_IN_A_ROW;
  return (
    <Modal
      transparent
      visible
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={() => dismissDialog(dialog)}
    >
      <View style={styles.backdrop}>
        <View style={styles.card} accessibilityRole="alert">
          <ScrollView style={styles.body} contentContainerStyle={styles.texts} bounces={false}>
            <Text style={styles.title}>{keepDots(dialog.title)}</Text>
            {dialog.message ? <Text style={styles.message}>{keepDots(dialog.message)}</Text> : null}
          </ScrollView>
          <View style={stacked ? styles.column : styles.row}>
            {dialog.buttons.map((button) => (
              <Answer key={button.text} dialog={dialog} button={button} />
            ))}
          </View>
        </View>
      </View>
    </Modal>
  );
}

/**
 * Passes on the dialog it was drawn for, not whatever the slot holds at the press. `answerDialog`
 * compares the two by identity, so a late press on a dialog that has made way runs nothing.
 */
function Answer({ dialog, button }: { dialog: Dialog; button: DialogButton }) {
  const press = useTap(() => answerDialog(dialog, button));
  return (
    <Pressable
      accessibilityRole="button"
      style={({ pressed }) => [styles.button, pressed && styles.buttonPressed]}
      onPress={press}
    >
      <Text style={labelStyle(button)}>{button.text}</Text>
    </Pressable>
  );
}

/**
 * A button without a style, such as the default OK, gets the plain label.
 */
function labelStyle({ style }: DialogButton) {
  if (style === 'cancel') return styles.cancel;
  return style === 'destructive' ? styles.destructive : styles.label;
}

const styles = themedStyles(() => {
  // Spread first into each label style, so that later keys win: `cancel` ends up with weight 500
  // instead of 600.
  const label = { fontSize: 16, fontWeight: '600', textAlign: 'center' } as const;
  return {
    backdrop: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'center',
      padding: space.xl,
      backgroundColor: colors.scrim,
    },
    card: {
      width: '100%',
      maxWidth: 360,
      maxHeight: '100%',
      gap: space.sm,
      paddingTop: space.xl,
      paddingHorizontal: space.xl,
      paddingBottom: space.sm,
      borderRadius: radius.lg,
      backgroundColor: colors.surface,
    },
    body: { flexGrow: 0, flexShrink: 1 },
    texts: { gap: space.sm },
    title: { fontSize: 18, fontWeight: '700', color: colors.ink },
    message: { fontSize: 15, lineHeight: 21, color: colors.muted },
    row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: space.xs },
    column: { alignItems: 'flex-end', gap: space.xs },
    button: {
      minHeight: hit.min,
      minWidth: 64,
      maxWidth: '100%',
      justifyContent: 'center',
      paddingHorizontal: space.md,
      borderRadius: radius.sm,
    },
    buttonPressed: { backgroundColor: colors.primarySoft },
    label: { ...label, color: colors.primary },
    cancel: { ...label, fontWeight: '500', color: colors.muted },
    destructive: { ...label, color: colors.danger },
  };
});
