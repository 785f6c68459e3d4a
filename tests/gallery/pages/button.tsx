/*
 * Lays out buttons in their variants, sizes and states on one scrolling page. Nearly all of them
 * share one handler, and the heading shows how often it has run, so a press that gets through can
 * be read from the page. The search button in the header is the exception: it leads to another
 * page and leaves the count alone.
 */
import { useState } from 'react';
import { ScrollView, View } from 'react-native';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { HeaderButton } from '@/ui/components/header-button';
import { HeaderIconButton } from '@/ui/components/header-icon-button';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

/**
 * Each variant gets a row of three: one that works, one that is loading and one that is off. The
 * constant type keeps the names literal, as the variant prop takes them.
 */
const VARIANTS = ['primary', 'secondary', 'ghost', 'link', 'danger', 'dangerGhost'] as const;

export default function ButtonPage() {
  const [presses, setPresses] = useState(0);
  // The loading and disabled buttons are given this handler too, so if one of them let a press
  // through, the count would rise.
  const press = () => setPresses(presses + 1);

  // Below the variants come the four sizes side by side, then a full label next to one long enough
  // to test how it fits, then two rows whose buttons share the width. "More" carries a longer name
  // for screen readers, so a lookup by role finds it as "More actions".
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <View style={{ flexDirection: 'row', alignItems: 'center' }}>
        <Text style={{ ...type.h2, flex: 1 }}>Pressed {presses} times</Text>
        <HeaderIconButton icon="search" href="/text" label="Search" />
        <HeaderButton label="Edit" onPress={press} />
      </View>
      {VARIANTS.map((variant) => (
        <View key={variant} style={{ flexDirection: 'row', gap: space.sm }}>
          <Button label="Send" variant={variant} size="md" icon="send" onPress={press} />
          <Button label="Busy" variant={variant} size="md" loading disabled onPress={press} />
          <Button label="Off" variant={variant} size="md" icon="add" disabled onPress={press} />
        </View>
      ))}
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.sm }}>
        <Button label="Large" onPress={press} />
        <Button label="Medium" size="md" onPress={press} />
        <Button label="Bar" size="bar" icon="trash-outline" variant="danger" onPress={press} />
        <Button label="Small" size="sm" variant="secondary" onPress={press} />
      </View>
      <Button label="Save shift" icon="checkmark" onPress={press} />
      <Button
        label="Send the invoice to St. Mary Regional Medical Center"
        icon="send"
        onPress={press}
      />
      <ButtonRow primary="first">
        <Button label="Accept" width="fill" size="md" onPress={press} />
        <Button label="Ignore" width="fill" size="md" variant="secondary" onPress={press} />
      </ButtonRow>
      <ButtonRow wrap gap="sm">
        <Button label="Link" width="fill" size="bar" variant="secondary" onPress={press} />
        <Button label="Dismiss" width="fill" size="bar" variant="secondary" onPress={press} />
        <Button
          label="More"
          accessibilityLabel="More actions"
          width="fill"
          size="bar"
          variant="secondary"
          onPress={press}
        />
      </ButtonRow>
    </ScrollView>
  );
}
