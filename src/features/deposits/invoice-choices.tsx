/*
 * Renders the lists from which the user picks invoices for a deposit: suggested combinations, open
 * invoices and those marked paid by hand. The selection lives in the parent and comes in as a set
 * of ids. A tap on a suggestion replaces that set through `onChoose`, whereas a tap on a single
 * invoice reports its id through `onToggle`. The two invoice lists share `InvoiceChoices`, which
 * caps them without hiding what is selected.
 */
import type { DepositMatch } from '@/domain/billing/deposit-matches';
import { invoiceTitle } from '@/domain/billing/invoices';
import { inDepositWindow, type OpenInvoice } from '@/domain/billing/open-invoices';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import { sumCents } from '@/domain/money/sums';
import type { Deposit } from '@/domain/records/deposit';
import { keepTogether } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { useToday } from '@/ui/now';
import { matchKindLabel, matchTitle } from './deposit-texts';

// The invoices that a deposit may have paid, for the user to choose from.

export const invoiceIdsOf = (match?: DepositMatch): ReadonlySet<Id> =>
  new Set(match?.invoices.map(({ invoice }) => invoice.id));

/**
 * `onChoose` gets the complete new selection, not an addition to the current one.
 */
type SuggestionsProps = {
  suggestions: readonly DepositMatch[];
  selected: ReadonlySet<Id>;
  onChoose: (invoiceIds: ReadonlySet<Id>) => void;
};

/** What the deposit is most likely for: a tap chooses all invoices of one. */
export function Suggestions({ suggestions, selected, onChoose }: SuggestionsProps) {
  const today = useToday();
  if (suggestions.length === 0) return null;
  return (
    <Card title="Suggested" mode="list">
      {suggestions.map((match) => {
        const ids = invoiceIdsOf(match);
        // Two suggestions can carry the same title, for example when invoices of different
        // assignments are titled alike. Their assignment titles are then added to the details, so
        // that the user can tell them apart.
        const readsAlike = (other: DepositMatch) =>
          other !== match && matchTitle(other, today) === matchTitle(match, today);
        const details = [
          match.invoices[0]?.payer,
          ...(suggestions.some(readsAlike) ? assignmentTitles(match) : []),
          matchKindLabel(match),
        ];
        // The row is marked as selected when both sets hold the same ids. The size check matters:
        // with invoices 1 and 2 chosen, a suggestion of just 1 would otherwise be marked, too.
        return (
          <ListRow
            // It opens nothing: its texts have the room of the arrow.
            right={false}
            key={[...ids].join()}
            icon="sparkles-outline"
            title={matchTitle(match, today)}
            subtitle={details.join(' · ')}
            value={money(sumCents(match.invoices.map(({ balanceCents }) => balanceCents)))}
            selected={ids.size === selected.size && [...ids].every((id) => selected.has(id))}
            onPress={() => onChoose(ids)}
          />
        );
      })}
    </Card>
  );
}

/**
 * The set removes repeats, so two invoices of one assignment name it once.
 */
const assignmentTitles = ({ invoices }: DepositMatch) => [
  ...new Set(invoices.map(({ assignmentTitle }) => assignmentTitle)),
];

type ChoiceProps = {
  invoices: readonly OpenInvoice[];
  selected: ReadonlySet<Id>;
  onToggle: (invoiceId: Id) => void;
};

type OpenInvoicesProps = ChoiceProps & { deposit: Deposit; hasOthers: boolean };

/** Those that the deposit's date speaks for come first. */
export function OpenInvoices({ deposit, hasOthers, ...choice }: OpenInvoicesProps) {
  const { invoices } = choice;
  // Has to come before the next check: with invoices paid by hand on offer, the advice to add an
  // invoice or dismiss the deposit is left out.
  if (invoices.length === 0 && hasOthers) return null;
  if (invoices.length === 0) {
    return (
      <Card title="Open invoices">
        <EmptyState
          icon="document-text-outline"
          title="No open invoices"
          message="If this is 1099 pay, add an invoice for it, even if you never sent one. Otherwise mark it as not income."
          size="inline"
        />
      </Card>
    );
  }
  const isLikely = ({ invoice }: OpenInvoice) => inDepositWindow(deposit, invoice);
  const likely = invoices.filter(isLikely);
  // Both filters keep the given order within their group. If B and D of A, B, C, D are likely, the
  // result is B, D, A, C, and the cap below is 2. With no likely invoice, the 0 becomes undefined,
  // which leaves the cap to `useCapped`.
  const inOrder = [...likely, ...invoices.filter((each) => !isLikely(each))];
  return (
    <Card title={`Open invoices · ${invoices.length}`} mode="list">
      <InvoiceChoices {...choice} invoices={inOrder} first={likely.length || undefined} />
    </Card>
  );
}

export function InvoicesPaidByHand(choice: ChoiceProps) {
  if (choice.invoices.length === 0) return null;
  return (
    <Card
      title={`Marked paid · ${choice.invoices.length}`}
      mode="list"
      footer="You marked these paid by hand. If this deposit is one of those payments, match it, so that it counts once."
    >
      <InvoiceChoices {...choice} first={3} />
    </Card>
  );
}

/** The first of them, and whatever was chosen among the others. */
function InvoiceChoices({ invoices, first, ...choice }: ChoiceProps & { first?: number }) {
  // For open invoices `first` is the number of likely ones; for those paid by hand it is 3.
  const { shown, toggle } = useCapped(invoices, first);
  // A selected invoice beyond the cap stays visible, since it counts toward the match and the user
  // must be able to take it out again. Filtering the full list, rather than appending to `shown`,
  // keeps the rows in order.
  const isInSight = (each: OpenInvoice) =>
    shown.includes(each) || choice.selected.has(each.invoice.id);
  return (
    <>
      {invoices.filter(isInSight).map((each) => (
        <InvoiceChoice key={each.invoice.id} {...each} {...choice} />
      ))}
      {toggle}
    </>
  );
}

function InvoiceChoice(props: OpenInvoice & Omit<ChoiceProps, 'invoices'>) {
  const { invoice, payer, assignmentTitle, receivedCents, balanceCents } = props;
  const today = useToday();
  const isSelected = props.selected.has(invoice.id);
  const { paidOn, dueOn } = invoice;
  // `paidOn` decides which date is shown, so an invoice marked paid by hand reads "Paid" and
  // others read "Due". The received part appears just when it is above zero, because the value at
  // the side is the balance.
  const details = [
    assignmentTitle,
    keepTogether(
      paidOn ? `Paid ${formatDateBeside(paidOn, today)}` : `Due ${formatDateBeside(dueOn, today)}`,
    ),
    ...(receivedCents > 0 ? [`${money(receivedCents)} received`] : []),
  ];
  return (
    <ListRow
      right={false}
      icon={isSelected ? 'checkmark-circle' : 'ellipse-outline'}
      title={`${payer} · ${invoiceTitle(invoice, today)}`}
      subtitle={details.join(' · ')}
      value={money(balanceCents)}
      valueBelow
      ticked={isSelected}
      onPress={() => props.onToggle(invoice.id)}
    />
  );
}
