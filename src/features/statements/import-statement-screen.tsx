/*
 * Turns pasted CSV text into stored charges and deposits, then shows what was added and which
 * charges lack a receipt. Rows, column mapping and preview are derived from the text in that
 * order, and nothing is stored until the button saves the current preview. The result then takes
 * the place of the form within the same screen. Importing another statement mounts a fresh form,
 * with no text and no column choice left over.
 */
import { useRouter } from 'expo-router';
import { useDeferredValue, useMemo, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { dismissedDeposits } from '@/domain/billing/deposits';
import { pathTo } from '@/domain/paths';
import { parseCsv } from '@/domain/printing/csv';
import type { CardTransaction } from '@/domain/records/card-transaction';
import { detectColumnMapping } from '@/domain/statements/column-mapping';
import {
  mappingAsImported,
  misreadLines,
  readStatement,
  type StatementReading,
} from '@/domain/statements/read-statement';
import { keepDots, plural } from '@/domain/text/phrases';
import { nowIso } from '@/platform/clock';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { SkeletonRows } from '@/ui/components/skeleton-layouts';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { useLeave } from '@/ui/navigation/use-leave';
import { type } from '@/ui/theme/text-styles';
import { ImportedChargesCard } from './imported-charges-card';
import { MappingCard, type MappingChoice } from './mapping-card';
import { MissingReceiptsCard, useMissingReceipts } from './missing-receipts';
import { StatementLineRow } from './statement-line-row';

/** What an import has added. */
type Imported = { added: number; repeated: number; deposits: number };

/**
 * Takes in the statement of a card or an account, and shows which of its charges lack a receipt.
 */
export function ImportStatementScreen() {
  const [imported, setImported] = useState<Imported | null>(null);
  return imported ? (
    <ImportResult {...imported} onAgain={() => setImported(null)} />
  ) : (
    <ImportForm onImported={setImported} />
  );
}

/**
 * Any string passes. Whether a text can be imported is judged by problemOf from the preview, not
 * by the schema.
 */
const statementImportFormSchema = z.object({ csv: z.string() });
const STATEMENT_IMPORT_FORM_DEFAULTS = { csv: '' };

function ImportForm({ onImported }: { onImported: (imported: Imported) => void }) {
  const { control } = useSchemaForm(statementImportFormSchema, {
    defaultValues: STATEMENT_IMPORT_FORM_DEFAULTS,
  });
  const csv = useWatch({ control, name: 'csv' });
  // A year's statement takes a moment to read, which must not hold up what is typed into it.
  const text = useDeferredValue(csv);
  /** What the user has put right of the columns, and in which text. */
  const [choice, setChoice] = useState<(MappingChoice & { text: string }) | null>(null);

  // The rows and the detected columns are memoized apart from the choice, so picking a column or a
  // sign does not parse the whole statement again.
  const rows = useMemo(() => parseCsv(text), [text]);
  const detected = useMemo(() => detectColumnMapping(rows), [rows]);
  // A choice holds only for the text it was made in, because the same column positions can mean
  // something else in another statement. With a new text, detection takes over again; going back
  // to the old one revives the choice, as long as no other was made since.
  const chosen = choice?.text === text ? choice : null;
  const signChosen = chosen?.signChosen ?? false;
  // A choice replaces the detected mapping as a whole. MappingCard builds it from the mapping on
  // display, so columns that the user left alone are still in it.
  const guessed = chosen?.mapping ?? detected;
  // What the user has once said of the sign is not to be guessed again.
  const imported = useMemo(
    () => guessed && mappingAsImported(rows, guessed, useStore.getState(), nowIso()),
    [guessed, rows],
  );
  // The user's word on the sign comes first, then the mapping drawn from what is already stored,
  // then the plain guess. If no columns were found or picked, there is no mapping, and so neither
  // a column card nor a preview.
  const mapping = signChosen ? guessed : (imported ?? guessed);
  const preview = useMemo(
    () => (mapping ? readStatement(rows, mapping, nowIso()) : null),
    [mapping, rows],
  );

  // Both this and save use the same preview, so what is judged ready is also what gets stored.
  const problem = problemOf(text, preview);
  const save = () => {
    if (!preview || !mapping) return;
    const state = useStore.getState();
    const { importTransactions, importDeposits, removeStatementLines } = state;
    // This runs before the import and on the state read before it, so the lines about to be added
    // are not among those compared. It is skipped unless the user has picked the sign, so that a
    // mere guess does not remove stored lines.
    if (signChosen) removeStatementLines(misreadLines(rows, mapping, state, nowIso()));
    const added = importTransactions(preview.transactions);
    const deposits = importDeposits(preview.deposits);
    // The number added comes from the store, and the rest of the preview counts as repeated: of 12
    // charges with 9 added, 3 are reported as already imported.
    onImported({ added, repeated: preview.transactions.length - added, deposits });
  };
  // The button also stays disabled while the deferred text lags behind the field. Until they
  // agree, the preview belongs to an older text, and save would store that one.
  return (
    <Screen
      footer={
        <Button
          label={['Import', countsOf(preview)].filter(Boolean).join(' ')}
          haptic="success"
          disabled={problem !== undefined || text !== csv}
          onPress={save}
        />
      }
      footerNote={problem}
    >
      <FormTextField
        control={control}
        name="csv"
        label="Statement CSV"
        multiline
        autoCapitalize="none"
        autoCorrect={false}
        placeholder={PLACEHOLDER}
        style={{ minHeight: 112, maxHeight: 160 }}
      />
      <Text style={type.small}>
        Download a CSV from your card or bank website and paste it here. Charges are checked for
        missing receipts; deposits are matched against your invoices. It stays encrypted on this
        device, and re-importing the same rows adds nothing twice.
      </Text>
      {mapping ? (
        <MappingCard
          rows={rows}
          mapping={mapping}
          signChosen={signChosen}
          signImported={imported !== null}
          onChange={(next) => setChoice({ ...next, text })}
        />
      ) : null}
      {preview ? <Preview {...preview} /> : null}
      <ImportedChargesCard />
    </Screen>
  );
}

const PLACEHOLDER = `Transaction Date,Description,Amount
09/14/2026,SQ *BLUE BOTTLE,-12.50`;

/**
 * Gives the first thing that stands in the way of an import, or undefined if nothing does. Blank
 * text is tested first, or an untouched form would be told about its columns.
 */
function problemOf(text: string, preview: StatementReading | null): string | undefined {
  if (text.trim() === '') return 'Paste a statement to continue.';
  if (!preview) return 'Could not find date, description and amount columns.';
  if (preview.transactions.length + preview.deposits.length > 0) return undefined;
  return 'No charges or deposits found with these columns.';
}

/** "12 charges and 1 deposit", without what there is none of. */
function countsOf(preview: StatementReading | null): string {
  // Without a preview both lists default to empty and so does the result. The button's label then
  // drops it and reads just “Import”.
  const { transactions = [], deposits = [] } = preview ?? {};
  return [
    ...(transactions.length > 0 ? [plural(transactions.length, 'charge')] : []),
    ...(deposits.length > 0 ? [plural(deposits.length, 'deposit')] : []),
  ].join(' and ');
}

/**
 * The cap applies to each card by itself, while the title above the lines still counts all of
 * them.
 */
const PREVIEWED_LINES = 5;

function Preview({ transactions, deposits, skipped }: StatementReading) {
  // In this case problemOf already gives the reason in the footer, so the notes on skipped rows
  // are left out too.
  if (transactions.length + deposits.length === 0) return null;
  const ownMoney = dismissedDeposits(deposits).length;
  return (
    <>
      <PreviewCard title={plural(transactions.length, 'charge')} lines={transactions} />
      <PreviewCard title={plural(deposits.length, 'deposit')} lines={deposits} />
      {ownMoney > 0 ? (
        <Text style={type.small}>
          {plural(ownMoney, 'deposit')} marked “Not income”: from your own accounts, or tax refunds.
        </Text>
      ) : null}
      {skipped > 0 ? (
        <Text style={type.small}>
          {plural(skipped, 'row')} skipped: card payments or rows without a date and amount.
        </Text>
      ) : null}
    </>
  );
}

/**
 * Just the fields that the rows need, which lets one card serve charges as well as deposits.
 */
type PreviewCardProps = {
  title: string;
  lines: readonly Pick<CardTransaction, 'id' | 'date' | 'description' | 'amountCents'>[];
};

function PreviewCard({ title, lines }: PreviewCardProps) {
  if (lines.length === 0) return null;
  return (
    <Card title={title}>
      {lines.slice(0, PREVIEWED_LINES).map((line) => (
        <StatementLineRow key={line.id} line={line} />
      ))}
    </Card>
  );
}

function ImportResult({ added, repeated, deposits, onAgain }: Imported & { onAgain: () => void }) {
  // For the deposits, dismissTo goes back to an income screen that is already in the stack, rather
  // than stacking a second one above this result.
  const router = useRouter();
  const leave = useLeave(pathTo('settings'));
  // The second part appears only for repeats: 9 added and 3 repeated give “9 new charges imported”
  // and “3 already imported”, joined by a dot.
  const summary = [
    `${plural(added, 'new charge')} imported`,
    ...(repeated > 0 ? [`${repeated} already imported`] : []),
  ];
  return (
    <Screen footer={<Button label="Done" onPress={() => leave()} />}>
      <Text accessibilityRole="header" style={type.h2}>
        {keepDots(summary.join(' · '))}
      </Text>
      {deposits > 0 ? (
        <Card title={`${plural(deposits, 'new deposit')} in Possible income`}>
          <Text style={type.small}>
            Match each deposit to the invoices it pays, or mark it not income, so no 1099 income is
            missed.
          </Text>
          <Button
            label="Match deposits"
            icon="cash-outline"
            variant="secondary"
            onPress={() => router.dismissTo(pathTo('income'))}
          />
        </Card>
      ) : null}
      <ImportedCandidates />
      <Button label="Import another statement" variant="secondary" onPress={onAgain} />
    </Screen>
  );
}

/** All charges that lack a receipt, also those of earlier statements. */
function ImportedCandidates() {
  const assignments = useStore((state) => state.assignments);
  // Null means that the charges are not matched yet and shows the skeleton; an empty list means
  // that nothing is missing. Assignments without candidates are dropped here, or the list would
  // not be empty even when every receipt is there.
  const missing = useMissingReceipts(assignments)?.filter(
    ({ candidates }) => candidates.length > 0,
  );
  // Without assignments the list would be empty as well, and “No missing receipts” would claim a
  // check that has not taken place. The test stands below the hooks, which React needs called in
  // the same order on each render.
  if (assignments.length === 0) {
    return (
      <EmptyState
        icon="calendar-outline"
        title="Receipts not checked yet"
        message="Charges are checked on the days of your assignments. Add one, and those without a receipt show there."
      />
    );
  }
  return (
    <>
      <Text style={type.small}>
        Charges during an assignment with no matching receipt. Nothing becomes a receipt until you
        confirm it.
      </Text>
      {missing ? null : <SkeletonRows label="Looking for missing receipts" />}
      {missing?.map(({ assignment, candidates }) => (
        <MissingReceiptsCard key={assignment.id} title={assignment.title} candidates={candidates} />
      ))}
      {missing?.length === 0 ? (
        <EmptyState
          icon="checkmark-done-outline"
          title="No missing receipts"
          message="Every charge during your assignments has a receipt or was ignored."
        />
      ) : null}
    </>
  );
}
