/*
 * Edits the daily spending caps inside the assignment form, with one money field for each cap and
 * a chip for each category that has none yet. The list lives in the form's values: adding and
 * removing replace it as a whole, while the amounts are edited in place through field paths built
 * from the position in the list. Warnings come from the caller and are only displayed.
 */
import { Pressable, View } from 'react-native';
import { formatCents } from '@/domain/money/format-cents';
import type { CapWarning } from '@/domain/receipts/reimbursement/spending-caps';
import type { ReceiptCategory } from '@/domain/records/receipt-category';
import type { Cents } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { Icon } from '@/ui/components/icon';
import { CATEGORIES, CATEGORY_META } from '@/ui/format/receipt-categories';
import { fieldArrayPath } from '@/ui/forms/field-binding';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { useTap } from '@/ui/navigation/use-tap';
import { colors } from '@/ui/theme/colors';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { CapWarningList } from '../reports/cap-warning-list';
import type { SpendingCapsForm } from './allowance-form';
import type { AssignmentFormState } from './use-assignment-form';

/**
 * Together with the 12 of hitSlop on each side, the touch width of the remove button comes to 22 +
 * 12 + 12 = 46.
 */
const GLYPH = 22;

type Props = {
  editor: AssignmentFormState;
  /** What a day's meals may cost where an allowance is paid. */
  mealCents?: Cents;
  warnings: readonly CapWarning[];
};

/** The most that the payer gives back in a category for one day. */
export function SpendingCapsCard({ editor, mealCents, warnings }: Props) {
  const { form, control, values } = editor;
  const caps = values.spendingCaps;
  // Adding and removing both go through here, so that either one marks the form as changed.
  const setCaps = (next: SpendingCapsForm) =>
    form.setValue('spendingCaps', next, { shouldDirty: true });

  const add = (category: ReceiptCategory) => {
    // Only a meal cap can start with an amount: with mealCents at 6800 it starts at 6800, and a
    // lodging cap or the like starts at null, an empty amount. A mealCents of 0 also gives null,
    // so no cap of zero is proposed.
    const added = { category, cents: (category === 'meals' && mealCents) || null };
    const place = ({ category: each }: (typeof caps)[number]) => CATEGORIES.indexOf(each);
    // Caps keep the order of CATEGORIES, whatever order they were added in. The spread makes a new
    // array first, as sort works in place and would otherwise reorder the form's current value.
    setCaps([...caps, added].sort((a, b) => place(a) - place(b)));
  };
  // Chips are offered just for categories without a cap, so a category stands in the list once and
  // this takes out a single entry.
  const remove = (category: ReceiptCategory) =>
    setCaps(caps.filter((cap) => cap.category !== category));

  return (
    <>
      {caps.map(({ category }, index) => {
        // The key is the category but the field path uses the index. After a removal the later
        // caps move up by one, and their rows keep their identity while they bind to the new
        // position.
        const { label } = CATEGORY_META[category];
        return (
          <View key={category} style={styles.cap}>
            <View style={styles.amount}>
              <FormMoneyField
                control={control}
                name={fieldArrayPath('spendingCaps', index, 'cents')}
                label={`${label} per day`}
              />
            </View>
            <RemoveButton label={`Remove ${label} cap`} onPress={() => remove(category)} />
          </View>
        );
      })}
      <ChipRow>
        {CATEGORIES.filter((category) => !caps.some((cap) => cap.category === category)).map(
          (category) => (
            <Chip
              key={category}
              label={`+ ${CATEGORY_META[category].label}`}
              onPress={() => add(category)}
            />
          ),
        )}
      </ChipRow>
      <Text style={type.small}>
        Receipts over a cap are flagged, never blocked.
        {mealCents ? ` New meal caps start at your ${formatCents(mealCents)} M&IE rate.` : ''}
      </Text>
      <CapWarningList warnings={warnings} />
    </>
  );
}

/**
 * The button shows an icon alone, so the label is what tells a screen reader which cap it removes.
 */
function RemoveButton({ label, onPress }: { label: string; onPress: () => void }) {
  const press = useTap(onPress);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      hitSlop={12}
      onPress={press}
      style={({ pressed }) => [styles.remove, pressed && whilePressed.content]}
    >
      <Icon name="close-circle" size={GLYPH} color={colors.muted} />
    </Pressable>
  );
}

const styles = themedStyles(() => ({
  cap: { flexDirection: 'row', alignItems: 'flex-end', gap: space.md },
  amount: { flex: 1 },
  /** As high as the box of the amount, so that both stand level. */
  remove: { minHeight: 48, justifyContent: 'center' },
}));
