/*
 * Shows list rows and amount lines inside cards, and one list row standing alone, with texts long
 * enough to test wrapping. Row presses and the card's action all write to one piece of state that
 * the heading reads back, while a long press on the hotel row changes its selection instead. The
 * locked row has no handler, so it changes nothing here.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { Text } from '@/platform/text';
import { AmountLine } from '@/ui/components/amount-line';
import { Card } from '@/ui/components/card';
import { Disclosure } from '@/ui/components/disclosure';
import { ListRow } from '@/ui/components/list-row';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

export default function CardPage() {
  // Holds the end of the heading's sentence, so each handler passes a phrase that reads on from
  // "Opened", such as "the flight".
  const [opened, setOpened] = useState('nothing');
  // Belongs to the hotel row alone. A long press flips it, and a plain press leaves it as it is.
  const [selected, setSelected] = useState(false);

  // The amounts are literals that have to agree by hand: 5 shifts × 12 hours × $200 plus $400 is
  // $12,400, or 1_240_000 cents, and less 41_260 for travel that leaves the total of 1_198_740.
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <Text style={type.h2}>Opened {opened}</Text>
      <Card
        title="Receipts"
        action={{ label: 'See all', onPress: () => setOpened('all receipts') }}
        footer="Two receipts wait for their shift."
      >
        <ListRow
          icon="airplane"
          title="United Airlines"
          subtitle="Mar 4 · Flight"
          value="$412.60"
          onPress={() => setOpened('the flight')}
        />
        <ListRow
          icon="bed"
          title="Hampton Inn & Suites Albuquerque Airport North"
          subtitle="Mar 4 to Mar 9 · Lodging · 5 nights with breakfast and a place to park, paid back by the agency after the last shift"
          value="$1,046.25"
          selected={selected}
          onPress={() => setOpened('the hotel')}
          onLongPress={() => setSelected(!selected)}
        />
        <ListRow
          icon="lock-closed"
          title="Locked by a sent report"
          subtitle="Sent to Harbor Health Staffing on Feb 27 with the expenses of the assignment in Savannah, so it stays as it is until the report is taken back"
          readOnly
        />
      </Card>
      <Card title="March at St. Mary">
        <AmountLine label="Shifts" cents={1_240_000} />
        <AmountLine label="Travel, already paid by the hospital" cents={-41_260} />
        <AmountLine label="Owed to you" cents={1_198_740} total />
        <Disclosure label="How this is worked out" hint="Shows the rates">
          <Text style={type.small}>Five 12-hour shifts at $200 an hour, and $400 of call pay.</Text>
        </Disclosure>
      </Card>
      <ListRow
        icon="ribbon"
        title="Texas medical license"
        subtitle="Expires in 41 days"
        onPress={() => setOpened('the license')}
      />
    </ScrollView>
  );
}
