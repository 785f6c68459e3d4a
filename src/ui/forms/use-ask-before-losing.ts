import { useNavigation } from 'expo-router';
import { useEffect } from 'react';
import { showDialog } from '../feedback/dialog';

/** An arrow in a header names the screen that it stands in; what the app closes by itself does not. */
const isBackButton = ({ type, source }: { type: string; source?: string }) =>
  type === 'GO_BACK' || source !== undefined;

/**
 * Asks before the user goes back from a screen with something unsaved: a swipe from the edge of the
 * phone is soon made by mistake.
 */
export function useAskBeforeLosing(
  hasUnsaved: boolean,
  why = "What you entered here isn't saved yet.",
): void {
  const navigation = useNavigation();
  useEffect(() => {
    if (!hasUnsaved) return;
    return navigation.addListener('beforeRemove', (event) => {
      const { action } = event.data;
      if (!isBackButton(action)) return;
      event.preventDefault();
      showDialog('Discard changes?', why, [
        { text: 'Keep editing', style: 'cancel' },
        { text: 'Discard', style: 'destructive', onPress: () => navigation.dispatch(action) },
      ]);
    });
  }, [hasUnsaved, navigation, why]);
}
