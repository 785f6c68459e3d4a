/*
 * Previews the records of a chosen period as one package and exports them in the format the user
 * picks. The outer screen owns the choice of period and shows a skeleton until its deferred mount
 * is over; only then is the package built from the store's tax records. The headline, the list of
 * contents and the disabled state of the exports all read that one preview. The options below them
 * are local to the package view and are handed to the export when a button is pressed.
 */
import { useMemo, useState, type ReactNode } from 'react';
import { yearOf } from '@/domain/dates/calendar-days';
import type { Period } from '@/domain/dates/periods';
import { currencyNotes } from '@/domain/money/currency-conversion';
import { formatCents as money } from '@/domain/money/format-cents';
import { TAX_DISCLAIMER } from '@/domain/printing/disclaimers';
import { evidencePhotoUris } from '@/domain/receipts/photos/unreferenced-photos';
import {
  isAccountantPackageEmpty,
  type AccountantPackage,
} from '@/domain/reports/accountant-package';
import { accountantPackageYears } from '@/domain/reports/accountant-package-years';
import { showsAwayDays } from '@/domain/tax/state-summary-report';
import { evidenceSummary } from '@/domain/tax/tax-home-report';
import { plural } from '@/domain/text/phrases';
import { shareLinksEnabled } from '@/services/config';
import {
  exportAccountantPackage,
  previewAccountantPackage,
} from '@/services/exports/accountant-package';
import type { ExportFormat } from '@/services/exports/share-file';
import { useStore } from '@/store/store';
import { selectTaxRecords } from '@/store/tax-selectors';
import { EmptyState } from '@/ui/components/empty-state';
import { InfoNote } from '@/ui/components/info-note';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { useDeferredMount } from '@/ui/components/use-deferred-mount';
import { useToday } from '@/ui/now';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { SCAN_A_RECEIPT } from '../receipts/capture/scan-action';
import { ShareLinkCard } from '../share-links/share-link-card';
import { useTaxYear } from '../taxes/use-tax-year';
import { ExportButtons } from './export-buttons';
import { tellOfFilesLeftOut } from './files-left-out';
import { HeadlineCard } from './headline-card';
import { PeriodPicker, usePeriodSelection } from './period-picker';
import { ReportSkeleton } from './report-skeleton';
import { useWorkNow } from './use-work-now';

/** All that the accountant needs of a period, in one file. */
export function AccountantPackageScreen() {
  const records = useStore(selectTaxRecords);
  const currentYear = yearOf(useToday());
  // Building the package must not hold up the way to the screen.
  const isDrawn = useDeferredMount();
  // The years on offer depend on the records and the current year, so they are worked out again
  // only when one of those changes.
  const years = useMemo(() => accountantPackageYears(records, currentYear), [currentYear, records]);
  const [taxYear] = useTaxYear(years);
  const { selection, setSelection, period } = usePeriodSelection(taxYear);
  // Built here and passed down, so the skeleton and the package show the same picker, and a period
  // chosen while the skeleton is up carries over.
  const picker = <PeriodPicker years={years} value={selection} onChange={setSelection} />;
  if (isDrawn) return <Package period={period} picker={picker} />;
  return (
    <Screen>
      {picker}
      <ReportSkeleton label="Loading package" />
    </Screen>
  );
}

function Package({ period, picker }: { period: Period; picker: ReactNode }) {
  // Of the three options this one alone changes the preview, and with it the figures on the
  // screen. The other two matter only to the exported files.
  const [includePersonal, setIncludePersonal] = useState(false);
  const [pdfImages, setPdfImages] = useState(true);
  const [taxHomePhotos, setTaxHomePhotos] = useState(false);
  const records = useStore(selectTaxRecords);
  const now = useWorkNow(records.shifts);
  // Going through the records is the costly part, so it is repeated only for a new period, a
  // change of records or time, or the personal switch. The two image options are not among the
  // dependencies because the preview does not take them.
  const record = useMemo(
    () => previewAccountantPackage(period, includePersonal, records, now),
    [includePersonal, now, period, records],
  );
  const isEmpty = isAccountantPackageEmpty(record);
  // Counts the evidence photos of the whole tax-home record, not those of the period. The count
  // decides whether the photo option is offered and appears in its text.
  const photos = evidencePhotoUris(records.taxHomeRecord).length;
  const share = async (format: ExportFormat | 'zip') => {
    const options = { includePersonal, pdfImages, taxHomePhotos };
    // The export gets the period and the options, not the preview. Its result is passed on to tell
    // the user which files were left out; if the export rejects, that notice is skipped and the
    // error goes on to the caller of `share`.
    tellOfFilesLeftOut(await exportAccountantPackage(period, format, options));
  };
  // Three of them below each other would leave the figures too little of the screen.
  const large = useLargeText();
  // Made once and placed in one of two spots: in the footer at normal text size, or at the end of
  // the scrolled content when the text is large.
  const buttons = (
    <ExportButtons
      report="yearReport"
      disabled={isEmpty}
      onExport={share}
      onExportZip={() => share('zip')}
    />
  );
  return (
    <Screen footer={large ? undefined : buttons}>
      {picker}
      <HeadlineCard
        label="Deductible business expenses"
        value={money(record.tax.totalCents)}
        detail={[
          plural(record.receipts.length, 'receipt'),
          `${record.mileageTotals.miles} business mi`,
          plural(record.states.totals.days, 'work day'),
        ].join(' · ')}
      />
      {isEmpty ? <NothingYet period={period} /> : <Contents record={record} />}
      <Section title="Options">
        <SectionRow
          label="Include personal receipts"
          detail="Off by default; personal expenses are not deductible."
          toggle={{ value: includePersonal, onValueChange: setIncludePersonal }}
        />
        <SectionRow
          label="Receipt images in PDF"
          detail="Turn off for large years to keep the PDF small; the zip always includes images as separate files."
          toggle={{ value: pdfImages, onValueChange: setPdfImages }}
        />
        {record.taxHome && photos > 0 ? (
          <SectionRow
            label="Tax-home evidence photos in zip"
            detail={`Off by default. Adds your ${plural(photos, 'evidence photo')} (license, lease, bills) to the zip only; they can include ID numbers and your address.`}
            toggle={{ value: taxHomePhotos, onValueChange: setTaxHomePhotos }}
          />
        ) : null}
      </Section>
      {shareLinksEnabled ? (
        <ShareLinkCard period={period} includePersonal={includePersonal} disabled={isEmpty} />
      ) : null}
      <InfoNote text="The zip bundles the PDF, a CSV per section and every receipt image named by its reference. The PDF alone holds every summary and expense report; the CSV holds the receipt ledger with edit history, the mileage log and Schedule C lines." />
      {currencyNotes(record).map((note) => (
        <InfoNote key={note} text={note} />
      ))}
      <InfoNote text={TAX_DISCLAIMER} />
      {large ? buttons : null}
    </Screen>
  );
}

/**
 * Takes the place of the contents list when the period holds nothing. The picker and the options
 * stay on screen, so the user can move to another period or scan a receipt from here.
 */
function NothingYet({ period }: { period: Period }) {
  return (
    <EmptyState
      icon="briefcase-outline"
      title={`Nothing for ${period.label} yet`}
      message="Receipts, trips and shifts from this period will be bundled into one package for your accountant."
      action={SCAN_A_RECEIPT}
    />
  );
}

function Contents({ record }: { record: AccountantPackage }) {
  const { tax, states, mileageTotals, assignments, receipts, taxHome } = record;
  const { days, awayDays } = states.totals;
  // Each entry is a label followed by its details. A detail may be false, which drops it before
  // the join: without away days to show, the state row has two details and no stray separator.
  // Rows that lack a state are not counted as one, so three rows of which one has none give 2. The
  // labels also serve as React keys and must stay distinct.
  const parts: [label: string, ...details: (string | false)[]][] = [
    ['Schedule C summary', plural(tax.lines.length, 'line'), `${money(tax.totalCents)} deductible`],
    [
      'Work by state',
      plural(states.rows.filter(({ state }) => state).length, 'state'),
      plural(days, 'work day'),
      showsAwayDays(states) && `${awayDays} away`,
    ],
    ['Mileage log', plural(mileageTotals.trips, 'trip'), `${mileageTotals.miles} mi`],
    ['Expense reports', plural(assignments.length, 'assignment')],
    [
      'Receipts',
      plural(receipts.length, 'receipt'),
      `${receipts.filter(({ imageUri }) => imageUri).length} with images`,
    ],
  ];
  // Added last and only when the package has a tax-home part, so other users see no empty row for
  // it.
  if (taxHome) parts.push(['Tax home', taxHome.assessment.label, evidenceSummary(taxHome)]);
  return (
    <Section title="Included">
      {parts.map(([label, ...details]) => (
        <SectionRow key={label} label={label} detail={details.filter(Boolean).join(' · ')} />
      ))}
    </Section>
  );
}
