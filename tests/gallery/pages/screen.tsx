import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Text, TextInput } from '@/platform/text';
import { Button, ButtonRow, Card, Screen } from '@/ui/components';
import { colors, radius, space, type } from '@/ui/theme';

const FIELDS = ['Hospital', 'City', 'Rate', 'Starts', 'Ends', 'Contact', 'Phone', 'Note'];

export default function ScreenPage() {
  const [saved, setSaved] = useState(false);
  const [short, setShort] = useState(false);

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
          <Button label="Save" width="fill" onPress={() => setSaved(true)} />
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
