/*
 * Lets the user pick a currency from a shortlist of chips, or search for another by text. The
 * parent holds the value, while the search text and whether the search is open are kept here.
 * Chips of both lists go through one `pick`, which closes the search and reports the code. A value
 * that is no currency code is named in a note until the parent passes another.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { parseCurrencyCode, type CurrencyCode } from '@/domain/money/currencies';
import { searchCurrencies } from '@/domain/money/currency-picks';
import { Text } from '@/platform/text';
import { Chip } from '../components/chip';
import { ChipRow } from '../components/chip-row';
import { type } from '../theme/text-styles';
import { space } from '../theme/tokens';
import type { FieldReview } from './field-review';
import { PickerField } from './picker-field';
import { TextField } from './text-field';

export type CurrencyPickerProps = {
  /** May be any text: receipts hold what was read or typed elsewhere. */
  value: string;
  onChange: (value: CurrencyCode) => void;
  /**
   * Has to include the current code if that is to show while the search is closed: the chip of a
   * code found by searching disappears with the search.
   */
  shortlist: readonly CurrencyCode[];
  label?: string;
  review?: FieldReview;
};

export function CurrencyPicker({
  value,
  onChange,
  shortlist,
  label = 'Currency',
  review,
}: CurrencyPickerProps) {
  const [searching, setSearching] = useState(false);
  // Outlives a search closed with the toggle, so the text is there again on reopening; a pick
  // empties it.
  const [query, setQuery] = useState('');
  // Kept apart from `others` because the message for no match goes by all that was found. A query
  // that finds only shortlisted codes shows neither more chips nor that message.
  const found = searchCurrencies(query);
  // The others are chips above already.
  const others = found.filter((code) => !shortlist.includes(code));
  // Blank text counts as nothing chosen yet and gets no note.
  const isNoCode = value.trim() !== '' && !parseCurrencyCode(value);

  const pick = (code: CurrencyCode) => {
    setSearching(false);
    setQuery('');
    onChange(code);
  };
  const chip = (code: CurrencyCode) => (
    <Chip key={code} label={code} selected={code === value} onPress={() => pick(code)} />
  );

  return (
    <View style={styles.column}>
      <PickerField
        label={label}
        review={review}
        // Most never touch it: the fields below are worth the room.
        scroll
        note={isNoCode ? `“${value}” is not a currency code. Pick one to save.` : undefined}
      >
        {shortlist.map(chip)}
        <Chip
          label="Other"
          accessibilityLabel={searching ? 'Hide currency search' : 'Search other currencies'}
          trailingIcon={searching ? 'chevron-up' : 'chevron-down'}
          expanded={searching}
          onPress={() => setSearching(!searching)}
        />
      </PickerField>
      {searching ? (
        <>
          <TextField
            label="Currency code"
            placeholder="e.g. CHF"
            autoCapitalize="characters"
            autoCorrect={false}
            autoFocus
            value={query}
            onChangeText={setQuery}
          />
          {others.length > 0 ? (
            <ChipRow role="radiogroup" accessibilityLabel="Currencies found">
              {others.map(chip)}
            </ChipRow>
          ) : null}
          {query.trim() !== '' && found.length === 0 ? (
            <Text style={type.small}>No currency code matches “{query.trim()}”.</Text>
          ) : null}
        </>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({ column: { gap: space.sm } });
