import { StyleSheet, View } from 'react-native';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { CategoryMultiPicker } from '@/ui/forms/category-multi-picker';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

/** What is paid back, and what can be deducted, where no assignment or hospital says otherwise. */
export function ReimbursementDefaults() {
  const rules = useStore((state) => state.globalRules);
  const setGlobalRules = useStore((state) => state.setGlobalRules);
  return (
    <View style={styles.setting}>
      <View style={styles.texts}>
        <Text style={type.body}>Default reimbursement rules</Text>
        <Text style={type.small}>Assignments and hospitals can override these.</Text>
      </View>
      <CategoryMultiPicker
        label="Reimbursable categories"
        value={rules.reimbursableCategories}
        onChange={(reimbursableCategories) => setGlobalRules({ ...rules, reimbursableCategories })}
      />
      <CategoryMultiPicker
        label="Tax-deductible categories"
        value={rules.taxDeductibleCategories}
        onChange={(taxDeductibleCategories) =>
          setGlobalRules({ ...rules, taxDeductibleCategories })
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({
  setting: { gap: space.lg, padding: space.lg },
  texts: { gap: 2 },
});
