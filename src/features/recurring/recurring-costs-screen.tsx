/*
 * Shows the recurring costs with a switch for each that turns its automatic drafts on or off. The
 * rows come from a hook that joins the detected costs with the saved series, and a switch writes
 * straight to the store, which feeds the new value back through that hook.
 */
import { formatCents as money } from '@/domain/money/format-cents';
import { RECURRING_CADENCE_LABELS } from '@/domain/recurring/due-dates';
import type { RecurringSeriesRow } from '@/domain/recurring/recurring-series';
import { keepTogether } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { SkeletonRows } from '@/ui/components/skeleton-layouts';
import { shortDate } from '@/ui/format/dates';
import { type } from '@/ui/theme/text-styles';
import { useRecurringSeriesRows } from './use-recurring-costs';

/** The costs that come back, each of which can add its own draft when it is due. */
export function RecurringCostsScreen() {
  // Three states must stay apart: null means the search still runs and shows the skeleton, an
  // empty list shows the empty state, and a filled one shows the section. Taking null for empty
  // would claim that there are no costs before anyone has looked.
  const rows = useRecurringSeriesRows();
  return (
    <Screen>
      <Text style={type.small}>
        Subscriptions, dues and license fees that repeat on a schedule. Turn on auto-add and a draft
        expense appears in Drafts on each due date, with a reminder to add the receipt. Nothing is
        saved until you check it.
      </Text>
      {rows === null ? <SkeletonRows label="Looking for recurring costs" /> : null}
      {rows && rows.length > 0 ? (
        <Section
          title="Auto-add on due date"
          footer="Off by default. A draft is skipped when a receipt or statement line for that charge is already in Velno."
        >
          {rows.map((row) => (
            <RecurringCostRow key={row.cost.merchantKey} {...row} />
          ))}
        </Section>
      ) : null}
      {rows?.length === 0 ? (
        <EmptyState
          icon="repeat-outline"
          title="No recurring costs yet"
          message="Once a cost repeats every month (three charges) or every year (two), it shows up here."
        />
      ) : null}
    </Screen>
  );
}

function RecurringCostRow({ cost, autoAdd, nextDueDate }: RecurringSeriesRow) {
  // The order is the order on screen: cadence, typical amount, next due date. Each part goes
  // through `keepTogether` before the join, so the separators stay outside it.
  const details = [
    RECURRING_CADENCE_LABELS[cost.cadence],
    `about ${money(cost.typicalCents)}`,
    `next ${shortDate(nextDueDate)}`,
  ];
  return (
    <SectionRow
      label={cost.merchant}
      detail={details.map(keepTogether).join(' · ')}
      toggle={{
        value: autoAdd,
        // Hands over the whole cost, not just its key, together with the new state of the switch.
        onValueChange: (on) => useStore.getState().setRecurringAutoAdd(cost, on),
        accessibilityHint: autoAdd
          ? 'Stops adding drafts for this cost'
          : 'Adds a draft expense on each due date',
      }}
    />
  );
}
