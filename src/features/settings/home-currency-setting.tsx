import { StyleSheet, View } from 'react-native';
import { useStore } from '@/store';
import { CurrencyPicker, useCurrencyShortlist } from '@/ui/forms';
import { space } from '@/ui/theme';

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
