/*
 * Lets the user settle what a deposit was: payment of chosen invoices, or no income. The route's
 * id finds the deposit, which leads to a not-found screen, an already matched screen or the
 * matching form. In the form, the set of selected invoice ids is the shared state: suggestions,
 * toggles and added invoices change it, and `allocateDeposit` derives shortage, surplus and
 * applications from it on each render. Confirming or dismissing goes through `settle`, which makes
 * the change undoable and may close an assignment whose expenses the deposit pays back.
 */
import { useMemo, useState } from 'react';
import { View } from 'react-native';
import {
  allocateDeposit,
  paidAround,
  type DepositAllocation,
} from '@/domain/billing/deposit-matches';
import type { PayableInvoices } from '@/domain/billing/open-invoices';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import { sumCents } from '@/domain/money/sums';
import { pathTo } from '@/domain/paths';
import { findKnownMerchant } from '@/domain/receipts/reading/known-merchants';
import type { Deposit } from '@/domain/records/deposit';
import { merchantFromDescription } from '@/domain/statements/merchant-name';
import { keepDots, keepHyphens, plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Callout } from '@/ui/components/callout';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { SwitchLine } from '@/ui/components/switch-line';
import { runUndoable, type UndoableChange } from '@/ui/feedback/undo';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { AddInvoice } from './add-invoice';
import { invoiceIdsOf, InvoicesPaidByHand, OpenInvoices, Suggestions } from './invoice-choices';
import {
  useDepositSuggestions,
  useOpenInvoices,
  useRepaidAssignment,
  type RepaidAssignment,
} from './use-deposits';

/**
 * Used both for undoing a match and for restoring a dismissed deposit, so the two read the same.
 */
const BACK_IN_POSSIBLE_INCOME = 'Back in possible income';

/**
 * The deposit and its candidate invoices travel as one record, so what `useClosingRecord` hands
 * back is a pair that belongs together.
 */
type Subject = { readonly deposit: Deposit; readonly payable: PayableInvoices };

/** Says what a deposit was: the payment of some invoices, or no income. */
export function DepositMatchScreen() {
  const { id = '' } = usePathParams<{ id: string }>();
  const leave = useLeave(pathTo('income'));
  const deposit = useStore(({ deposits }) => findById(deposits, id));
  const payable = useOpenInvoices();
  // The memo keeps the same pair until one of its parts changes. An id that finds no deposit gives
  // undefined here.
  const stored = useMemo(() => deposit && { deposit, payable }, [deposit, payable]);
  const { record: subject, close } = useClosingRecord<Subject>(stored, leave);

  if (!subject) return <RecordNotFound kind="deposit" />;
  // This check comes before the form, so a deposit with a `matchedAt` cannot be allocated a second
  // time from here.
  if (subject.deposit.matchedAt) return <AlreadyMatched deposit={subject.deposit} />;
  // The key remounts the form for another deposit id; otherwise the selection and the switch of
  // the previous deposit would carry over.
  return <DepositMatching key={id} {...subject} onDone={close} />;
}

function AlreadyMatched({ deposit }: { deposit: Deposit }) {
  // Runs without `close`, unlike confirming a match, so the undo does not itself leave the screen.
  const undo = () =>
    runUndoable({
      message: BACK_IN_POSSIBLE_INCOME,
      haptic: 'selection',
      apply: () => useStore.getState().unmatchDeposit(deposit.id),
    });
  return (
    <Screen>
      <Heading deposit={deposit} />
      <EmptyState
        icon="cash-outline"
        title="Already matched"
        message="Matched deposits count toward their invoices."
        action={{ label: 'Undo match', icon: 'arrow-undo-outline', onPress: undo }}
      />
    </Screen>
  );
}

type MatchingProps = Subject & {
  /** Makes the change and closes the screen. */
  onDone: (change: () => void) => void;
};

/**
 * Holds the selection and derives the rest from it. A surplus is what `AddInvoice` is offered;
 * when there is none, it gets the full amount. With 50000 cents deposited and 30000 used by the
 * chosen invoices, a new invoice is sought for 20000.
 */
function DepositMatching({ deposit, payable, onDone }: MatchingProps) {
  const { id, amountCents, dismissedAt } = deposit;
  const suggestions = useDepositSuggestions(deposit, payable);
  // Looks for expenses equal to the whole deposit, as a reason to call it "Not income".
  // `repaidByRest` asks the same of the surplus and accompanies a match instead.
  const repaid = useRepaidAssignment(deposit, amountCents);
  const paidByHand = useMemo(
    () => paidAround(deposit, payable.paidByHand),
    [deposit, payable.paidByHand],
  );
  // The likeliest suggestion starts out chosen, or an empty set when there is none. The
  // initializer runs on mount, so suggestions that change later do not overwrite what the user
  // picked.
  const [selected, setSelected] = useState(() => invoiceIdsOf(suggestions[0]));
  // Undefined means that the user has not touched the switch; until then `isAllButFee` decides. A
  // plain false default would hide that difference.
  const [chosenToAccept, setChosenToAccept] = useState<boolean>();

  // The order is that of the lists, open invoices before those paid by hand, and not the order of
  // taps; `allocateDeposit` receives it so. An id that is in neither list drops out, so a newly
  // added invoice counts once the lists contain it.
  const chosen = [...payable.open, ...paidByHand].filter(({ invoice }) => selected.has(invoice.id));
  // `rest` keeps the remaining figures of the allocation, including `shortCents`, `overCents` and
  // `untouchedCents`, which the notes and cards below read.
  const { applications, isAllButFee, ...rest } = allocateDeposit(amountCents, chosen);
  const repaidByRest = useRepaidAssignment(deposit, rest.overCents);
  // Nobody is to be reminded of what a bank has kept.
  const acceptsShort = chosenToAccept ?? isAllButFee;
  // Builds a new set instead of changing the old one, because React skips the update when the
  // state is the same object.
  const toggle = (invoiceId: Id) => {
    const others = [...selected].filter((other) => other !== invoiceId);
    setSelected(new Set(selected.has(invoiceId) ? others : [...others, invoiceId]));
  };

  /** What the chosen ones leave of a deposit may be for work at another hospital. */
  const chooseAdded = (invoiceId: Id) =>
    setSelected(new Set(rest.overCents > 0 ? [...selected, invoiceId] : [invoiceId]));

  const confirm = () => {
    // Accepting a shortage still leaves open what the deposit did not touch. With `shortCents`
    // 5000 and `untouchedCents` 2000, the message names 2000 as left open when accepted, and 5000
    // otherwise.
    const openCents = acceptsShort ? rest.untouchedCents : rest.shortCents;
    const left = openCents > 0 ? ` · ${money(openCents)} left open` : '';
    const message = `Matched to ${plural(applications.length, 'invoice')}${left}`;
    const apply = () => useStore.getState().confirmDeposit(id, applications, acceptsShort);
    // The change is wrapped in a function, so that `onDone` decides when it runs in relation to
    // closing. Expenses equal to the surplus are settled along with the match.
    onDone(() => settle({ message, apply }, repaidByRest));
  };
  return (
    <Screen
      footerNote={chosen.length > 0 ? restNote(rest, repaidByRest) : CHOOSE}
      footer={
        <ButtonRow>
          {dismissedAt ? (
            <Button
              label="Restore"
              icon="arrow-undo-outline"
              variant="secondary"
              onPress={() => setDismissed(id, false)}
            />
          ) : (
            <Button
              label="Not income"
              variant="secondary"
              onPress={() => onDone(() => setDismissed(id, true, repaid))}
            />
          )}
          <Button
            label="Confirm match"
            icon="checkmark"
            width="fill"
            // The match itself can be felt.
            haptic={null}
            disabled={applications.length === 0}
            onPress={confirm}
          />
        </ButtonRow>
      }
    >
      <Heading deposit={deposit} />
      {repaid ? (
        <Text style={type.small}>
          {`The expenses of ${keepDots(repaid.title)} came to just this. What is paid back is not income.${repaid.isAwaited ? ' “Not income” marks them paid, too.' : ''}`}
        </Text>
      ) : suggestions.length === 0 && findKnownMerchant(deposit.description) ? (
        <Text style={type.small}>
          {`If this is a refund, it is “Not income”. If the purchase is among your receipts, add a receipt of ${keepHyphens(money(-amountCents))}, too.`}
        </Text>
      ) : null}
      <Suggestions suggestions={suggestions} selected={selected} onChoose={setSelected} />
      <OpenInvoices
        deposit={deposit}
        invoices={payable.open}
        hasOthers={paidByHand.length > 0}
        selected={selected}
        onToggle={toggle}
      />
      <AddInvoice
        deposit={deposit}
        amountCents={rest.overCents || amountCents}
        onAdded={chooseAdded}
      />
      <InvoicesPaidByHand invoices={paidByHand} selected={selected} onToggle={toggle} />
      {chosen.length > 0 ? (
        <Card mode="content">
          <AmountLine label="Deposit" cents={amountCents} />
          <AmountLine
            label="Selected balances"
            cents={sumCents(chosen.map(({ balanceCents }) => balanceCents))}
          />
          {rest.shortCents > 0 ? (
            <Shortage {...rest} acceptsShort={acceptsShort} onChange={setChosenToAccept} />
          ) : null}
          {rest.overCents > 0 ? <Surplus {...rest} repaid={repaidByRest} /> : null}
        </Card>
      ) : null}
    </Screen>
  );
}

/**
 * Stands in the footer while no invoice is chosen; after that, `restNote` takes its place.
 */
const CHOOSE = keepHyphens(
  'Choose the invoices this deposit pays. Expenses paid back and pay from a job with a W-2 are “Not income” here.',
);

type Rest = Pick<DepositAllocation, 'shortCents' | 'overCents'>;

/** What the chosen invoices leave open, or leave of the deposit. */
function restNote({ shortCents, overCents }: Rest, repaid?: RepaidAssignment): string | undefined {
  // A shortage is reported before a surplus. When both are zero the invoices use up the deposit
  // exactly, and no note is shown.
  if (shortCents > 0) return `Short ${money(shortCents)}`;
  if (overCents > 0) return `${money(overCents)} ${repaid ? 'for expenses' : 'not counted'}`;
  return undefined;
}

/**
 * Serves both directions. "Not income" passes `repaid` and runs through `onDone`, which closes the
 * screen; "Restore" calls this directly without `repaid`, so it changes no assignment and the form
 * stays.
 */
function setDismissed(depositId: Id, dismissed: boolean, repaid?: RepaidAssignment): void {
  const message = dismissed ? 'Marked not income' : BACK_IN_POSSIBLE_INCOME;
  const apply = () => useStore.getState().dismissDeposit(depositId, dismissed);
  settle({ message, haptic: 'selection', apply }, repaid);
}

/** Marks expenses that a deposit pays back as paid, too: what is awaited would be deducted. */
function settle(change: UndoableChange, repaid: RepaidAssignment | undefined): void {
  // Covers both no matching assignment and one whose expenses are not awaited; the change then
  // runs as it was given, with its own message.
  if (!repaid?.isAwaited) {
    runUndoable(change);
    return;
  }
  // Both store changes go into one `apply`, so they form a single undoable step with one message.
  // Run separately, the match and the closed assignment could be undone apart from each other.
  runUndoable({
    ...change,
    message: `${change.message}. The expenses of ${keepDots(repaid.title)} are paid.`,
    // Overrides the `apply` that came in with the spread, so it has to stand after it, and calls
    // the original first.
    apply: () => {
      change.apply();
      useStore.getState().setAssignmentStatus(repaid.id, 'closed');
    },
  });
}

function Heading({ deposit }: { deposit: Deposit }) {
  // The title is a merchant name derived from the description; the full description is shown as
  // well, so that the user can compare it with the statement.
  const { amountCents, date, description, dismissedAt } = deposit;
  const today = useToday();
  return (
    <View style={styles.heading}>
      <Text accessibilityRole="header" style={type.display}>
        {money(amountCents)}
      </Text>
      <Text style={type.h2}>{merchantFromDescription(description)}</Text>
      <Text style={type.small}>
        {formatDateBeside(date, today)} · {description}
      </Text>
      {dismissedAt ? <Badge label="Marked not income" icon="remove-circle-outline" /> : null}
    </View>
  );
}

type ShortageProps = {
  shortCents: number;
  untouchedCents: number;
  acceptsShort: boolean;
  onChange: (acceptsShort: boolean) => void;
};

/** The deposit is less than what was chosen: the rest stays open, or is given up. */
function Shortage({ shortCents, untouchedCents, acceptsShort, onChange }: ShortageProps) {
  // With the switch on, the two amounts decide the text: `shortCents` 10000 with `untouchedCents`
  // 0 means an invoice was partly paid and is marked paid, while 20000 with 20000 means that the
  // last invoice got nothing and stays open.
  const note = !acceptsShort
    ? 'The balance stays open so you can chase it.'
    : untouchedCents < shortCents
      ? 'The short invoice is marked paid with the lower amount.'
      : 'This deposit pays nothing of the last invoice, which stays open.';
  return (
    <>
      <Badge label={`Short ${money(shortCents)}`} tone="warn" icon="alert-circle" />
      <SwitchLine
        label="Mark paid anyway"
        accessibilityLabel="Mark short invoice paid anyway"
        detail={note}
        toggle={{ value: acceptsShort, onValueChange: onChange }}
      />
    </>
  );
}

type SurplusProps = Pick<Rest, 'overCents'> & { repaid: RepaidAssignment | undefined };

/** The deposit is more than what was chosen: the rest pays expenses back, or may be pay, too. */
function Surplus({ overCents, repaid }: SurplusProps) {
  // Expenses that equal the surplus explain it, so plain text is enough; otherwise a warning tells
  // the user that money is left on the deposit. The sentence on marking them paid depends on
  // `isAwaited`, the same condition that `settle` uses.
  return repaid ? (
    <Text style={type.small}>
      {`The expenses of ${keepDots(repaid.title)} came to just the other ${money(overCents)}.${repaid.isAwaited ? ' This match marks them paid, too.' : ''}`}
    </Text>
  ) : (
    <Callout
      tone="warn"
      body={`${money(overCents)} more than the selected invoices; it stays on the deposit. If it is pay, add an invoice for it, too.`}
    />
  );
}

const styles = themedStyles(() => ({ heading: { gap: space.xs } }));
