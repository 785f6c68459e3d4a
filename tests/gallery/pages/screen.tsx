/*
 * Renders a form of labelled text inputs inside `Screen`, with a footer that follows two state
 * flags. Saving flips `saved`, which changes the footer note and its tone together, and the
 * toast's action flips it back. The other footer button changes how many fields are mapped. The
 * inputs are uncontrolled, so what is typed never reaches the page's state.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Text, TextInput } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { Screen } from '@/ui/components/screen';
import { showToast } from '@/ui/feedback/toast';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { radius, space } from '@/ui/theme/tokens';

const FIELDS = ['Hospital', 'City', 'Rate', 'Starts', 'Ends', 'Contact', 'Phone', 'Note'];

export default function ScreenPage() {
  const [saved, setSaved] = useState(false);
  // When set, `slice(0, 2)` leaves Hospital and City; otherwise the end is `undefined` and the
  // slice runs through the last name. Cut inputs unmount and lose their text.
  const [short, setShort] = useState(false);

  const save = () => {
    setSaved(true);
    showToast('Shift saved', { label: 'Undo', onPress: () => setSaved(false) });
  };

  return (
    <Screen
      footerNote={saved ? 'Saved.' : 'Add a hospital and a rate to save.'}
      footerNoteTone={saved ? 'muted' : 'error'}
      footer={
        <ButtonRow>
          <Button
            label={short ? 'More fields' : 'Fewer fields'}
            variant="secondary"
            width="fill"
            onPress={() => setShort(!short)}
          />
          <Button label="Save" width="fill" onPress={save} />
        </ButtonRow>
      }
    >
      {FIELDS.slice(0, short ? 2 : undefined).map((name) => (
        <Card key={name}>
          <Text style={type.label}>{name}</Text>
          <TextInput
            accessibilityLabel={name}
            style={[type.body, styles.input, { borderColor: colors.border }]}
          />
        </Card>
      ))}
    </Screen>
  );
}

const styles = StyleSheet.create({
  input: { padding: space.sm, borderWidth: 1, borderRadius: radius.sm },
});
