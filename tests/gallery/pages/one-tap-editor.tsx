/*
 * Saves a fixed hospital to the store and leaves the page, with a second button that leaves by two
 * steps.
 */
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Screen } from '@/ui/components/screen';
import { useLeave } from '@/ui/navigation/use-leave';
import { type } from '@/ui/theme/text-styles';

/** An editor that closes when it saves, also when a link has opened it. */
export default function OneTapEditorPage() {
  const leave = useLeave('/one-tap');
  const save = () => {
    // The save comes before leaving, so the page underneath already finds the new hospital.
    // Reading the store through getState does not subscribe this page to it.
    useStore.getState().saveHospital({ name: 'Alder' });
    leave();
  };
  return (
    <Screen footer={<Button label="Add hospital" onPress={save} />}>
      <Text style={type.h2}>New hospital</Text>
      <Button label="Close this and the one before" variant="secondary" onPress={() => leave(2)} />
    </Screen>
  );
}
