/*
 * Renders the picker for the home currency, bound straight to the store: the value comes from
 * there and a choice goes back through the store's setter. The current value also feeds the hook
 * that supplies the shortlist.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from '@/store/store';
import { CurrencyPicker } from '@/ui/forms/currency-picker';
import { useCurrencyShortlist } from '@/ui/forms/use-shortlists';
import { space } from '@/ui/theme/tokens';

export function HomeCurrencySetting() {
  const homeCurrency = useStore((state) => state.homeCurrency);
  const setHomeCurrency = useStore((state) => state.setHomeCurrency);
  const shortlist = useCurrencyShortlist(homeCurrency);
  return (
    <View style={styles.setting}>
      <CurrencyPicker
        label="Home currency"
        value={homeCurrency}
        onChange={setHomeCurrency}
        shortlist={shortlist}
      />
    </View>
  );
}

const styles = StyleSheet.create({ setting: { padding: space.lg } });
