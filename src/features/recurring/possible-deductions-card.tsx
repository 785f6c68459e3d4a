/*
 * Lists the year's deduction suggestions in a card, the first few at once and the rest on request.
 * Each row leads to a prefilled trip or receipt form, or takes the suggestion off with an undo.
 * The suggestions come from the store through a hook, so a dismissal there reaches the list
 * without local state. The form gets what is known as route parameters, among them how the receipt
 * should count as a deduction.
 */
import { useRouter, type Href } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import {
  DEDUCTION_SUGGESTION_DISCLAIMER,
  type DeductionSuggestion,
} from '@/domain/recurring/deduction-suggestions';
import { presentFields } from '@/domain/values/present-fields';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { MoreButton } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { RowActions } from '@/ui/components/row-actions';
import { showToast } from '@/ui/feedback/toast';
import { type } from '@/ui/theme/text-styles';
import type { Deduct } from '../receipts/form/new-receipt';
import { useDeductionSuggestions } from './use-recurring-costs';

const FIRST = 3;

/** What a physician would commonly deduct in the year and has not recorded; nothing without any. */
export function PossibleDeductionsCard({ year }: { year: number }) {
  // Empty while merchants are still being looked for, so the card appears only once that is done
  // and something was found.
  const suggestions = useDeductionSuggestions(year);
  const [expanded, setExpanded] = useState(false);
  if (suggestions.length === 0) return null;
  // With 5 suggestions and the card collapsed, 2 are hidden: the slice shows 3 and the button says
  // "Show 2 more". With 2 suggestions the difference is negative and becomes 0, so no button is
  // drawn.
  const hidden = expanded ? 0 : Math.max(0, suggestions.length - FIRST);
  return (
    <Card title="Possible deductions" mode="list" footer={DEDUCTION_SUGGESTION_DISCLAIMER}>
      {suggestions.slice(0, suggestions.length - hidden).map((suggestion) => (
        <Suggestion key={suggestion.id} suggestion={suggestion} />
      ))}
      {hidden > 0 ? (
        <MoreButton label={`Show ${hidden} more`} onPress={() => setExpanded(true)} />
      ) : null}
    </Card>
  );
}

function Suggestion({ suggestion }: { suggestion: DeductionSuggestion }) {
  // An amount of 0 is treated like a missing one: the row then shows no value.
  const { id, kind, title, detail, action, amountCents } = suggestion;
  const router = useRouter();
  const isTrip = action === 'trip';
  const add = isTrip ? 'Log trip' : 'Add receipt';
  const dismiss = () => {
    // Read at the moment of the press, so the row does not subscribe to the store. Undo restores
    // by the same id, even after the row has left the list.
    const { dismissDeduction, restoreDeduction } = useStore.getState();
    dismissDeduction(id);
    showToast('Suggestion dismissed', { label: 'Undo', onPress: () => restoreDeduction(id) });
  };
  return (
    <View>
      <ListRow
        title={title}
        value={amountCents ? money(amountCents) : undefined}
        footer={<Text style={type.small}>{detail}</Text>}
      />
      <RowActions>
        <Button
          label={add}
          accessibilityLabel={`${add}: ${title}`}
          icon={isTrip ? 'car-outline' : 'add'}
          variant="secondary"
          size="sm"
          onPress={() => router.push(isTrip ? tripFor(suggestion) : receiptFor(suggestion))}
        />
        {kind === 'recurring' ? (
          <Button
            label="Auto-add"
            accessibilityLabel={`Auto-add options: ${title}`}
            variant="ghost"
            size="sm"
            onPress={() => router.push(pathTo('recurring-costs'))}
          />
        ) : null}
        <Button
          label="Dismiss"
          accessibilityLabel={`Dismiss: ${title}`}
          variant="ghost"
          size="sm"
          onPress={dismiss}
        />
      </RowActions>
    </View>
  );
}

function tripFor({ date, place }: DeductionSuggestion): Href {
  // The suggestion's place becomes the destination of the trip, under the parameter name `to`.
  return { pathname: pathTo('trip', 'new'), params: presentFields({ date, to: place }) };
}

function receiptFor(suggestion: DeductionSuggestion): Href {
  const { transactionId, merchant, amountCents, category, date } = suggestion;
  // A statement line tells the form all that the suggestion could.
  const known = transactionId ? { transactionId } : { merchant, amountCents, category, date };
  // A recurring suggestion with a transaction passes just its `transactionId` and `deduct:
  // 'confirm'`; one without passes merchant, amount, category and date beside it.
  return {
    pathname: pathTo('receipt', 'new'),
    params: presentFields({ ...known, deduct: deductOf(suggestion) }),
  };
}

/** How the receipt is to count, where the rules would take it for a private one. */
function deductOf({ kind }: DeductionSuggestion): Deduct | undefined {
  // The tax summary deducts the premiums that are entered there.
  if (kind === 'health_insurance') return undefined;
  // What merely comes back may be a private subscription.
  return kind === 'recurring' ? 'confirm' : 'yes';
}
