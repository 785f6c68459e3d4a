/*
 * Brings together the tax home, its assessment, the time at each work location and the evidence,
 * and prints them as CSV lines or as an HTML body. buildTaxHomeReport does all the deriving; both
 * printers read only its result, so they agree on the facts. hasTaxHomeContent tells whether there
 * is anything worth showing, which the printers do not check themselves. Evidence rows carry a
 * state and a count of photos, not the photos.
 */
import { formatDateKey } from '../dates/format-dates';
import { csvTable, type CsvCell, type CsvColumn } from '../printing/csv';
import { NOT_TAX_ADVICE } from '../printing/disclaimers';
import { escapeHtml, lineHtml, tableHtml } from '../printing/html-page';
import type { TaxHomeEvidenceKind, TaxHomeRecord } from '../records/tax-home-record';
import { keepTogether, plural } from '../text/phrases';
import type { DateKey } from '../values/date-key';
import { taxHomeLabel } from './away-from-tax-home';
import {
  locationTimeDetail,
  oneYearWarnings,
  workLocationTimes,
  type WorkLocationRecords,
  type WorkLocationTime,
} from './one-year-rule';
import { assessTaxHome, type TaxHomeAssessment } from './tax-home-assessment';
import {
  EVIDENCE_STATE_LABELS,
  evidenceState,
  TAX_HOME_EVIDENCE,
  type EvidenceState,
} from './tax-home-evidence';
import { evidenceItem } from './tax-home-record';

// What the user can show for having a tax home, and for being away from it no longer than a year.

export const TAX_HOME_DISCLAIMER = `${NOT_TAX_ADVICE} The status follows the IRS three-factor test in Publication 463 and your own answers; location time counts assignment days, with stays less than a year apart added together. Confirm your tax home with a tax professional.`;

export type TaxHomeEvidenceRow = {
  kind: TaxHomeEvidenceKind;
  label: string;
  state: EvidenceState;
  /** How many photos. */
  attachments: number;
};

export type TaxHomeReport = {
  /** Empty while none is set. */
  taxHome: string;
  assessment: TaxHomeAssessment;
  locations: WorkLocationTime[];
  /**
   * Derived from `locations`, and kept apart from the assessment's explanations, which name only
   * stays over one year.
   */
  warnings: string[];
  evidence: TaxHomeEvidenceRow[];
  asOf: DateKey;
};

export function buildTaxHomeReport(
  record: TaxHomeRecord,
  records: WorkLocationRecords,
  asOf: DateKey,
): TaxHomeReport {
  // Worked out once and used three times, so the assessment, the warnings and the table rest on
  // the same stays.
  const locations = workLocationTimes(records, asOf);
  return {
    taxHome: taxHomeLabel(records.taxHome),
    assessment: assessTaxHome(record.answers, locations),
    locations,
    warnings: oneYearWarnings(locations),
    evidence: TAX_HOME_EVIDENCE.map(({ kind, label }) => {
      // One row for each known kind, also when the record has no entry for it. That makes the
      // total in evidenceSummary the number of kinds.
      const item = evidenceItem(record, kind);
      return { kind, label, state: evidenceState(item), attachments: item.attachments.length };
    }),
    asOf,
  };
}

/** "2 of 4 evidence items" */
export function evidenceSummary({ evidence }: TaxHomeReport): string {
  return `${presentEvidence(evidence)} of ${evidence.length} evidence items`;
}

export function hasTaxHomeContent({ assessment, evidence, warnings }: TaxHomeReport): boolean {
  // Work locations alone do not count: a short stay without a warning leaves the report without
  // content.
  return assessment.answered > 0 || presentEvidence(evidence) > 0 || warnings.length > 0;
}

function presentEvidence(evidence: readonly TaxHomeEvidenceRow[]): number {
  // Items marked as on file count as much as those with photos.
  return evidence.filter(({ state }) => state !== 'missing').length;
}

/**
 * Pairs of a heading and the way to read its cell. Dates and day counts stay raw here, while the
 * HTML table formats them for reading.
 */
const LOCATION_COLUMNS: readonly CsvColumn<WorkLocationTime>[] = [
  ['Work location', ({ label }) => label],
  ['Stay began', ({ firstDay }) => firstDay],
  ['Scheduled through', ({ expectedLastDay }) => expectedLastDay],
  ['Days so far', ({ elapsedDays }) => elapsedDays],
  ['Days scheduled', ({ expectedDays }) => expectedDays],
];

const EVIDENCE_COLUMNS: readonly CsvColumn<TaxHomeEvidenceRow>[] = [
  ['Evidence', ({ label }) => label],
  ['State', evidenceText],
];

/**
 * Rows differ in length on purpose: single facts, two tables and the disclaimer share one sheet.
 * Empty rows set the sections apart, and an empty first cell moves explanations and warnings under
 * the value column.
 */
export function taxHomeReportCsvLines(report: TaxHomeReport): CsvCell[][] {
  const { assessment, locations, warnings, evidence } = report;
  return [
    ['Tax home', report.taxHome || 'Not set'],
    ['Status', assessment.label, assessment.summary],
    ...assessment.explanations.map((explanation) => ['', explanation]),
    [],
    ...csvTable(LOCATION_COLUMNS, locations),
    ...warnings.map((warning) => ['', warning]),
    [],
    ...csvTable(EVIDENCE_COLUMNS, evidence),
    [],
    [TAX_HOME_DISCLAIMER],
  ];
}

export function taxHomeReportBodyHtml(report: TaxHomeReport): string {
  const { assessment, locations, warnings, evidence } = report;
  // An empty tax home is filtered out before joining, so no separator is left hanging after the
  // date.
  const known = [`As of ${formatDateKey(report.asOf)}`, report.taxHome];
  // Explanations can contain the names of work locations, so characters special to HTML have to be
  // escaped before the text goes between tags.
  const explanations = assessment.explanations.map((text) => `<li>${escapeHtml(text)}</li>`);
  // The list and the location table are left out when empty, heading included. The evidence table
  // is printed each time, since missing items are worth seeing too.
  return [
    '<h1>Tax home and one-year rule</h1>',
    lineHtml('muted', known.filter(Boolean).join(' · ')),
    lineHtml('due', `Status: ${assessment.label}`),
    `<p>${escapeHtml(assessment.summary)}</p>`,
    ...(explanations.length > 0 ? [`<ul>${explanations.join('')}</ul>`] : []),
    ...(locations.length > 0 ? ['<h2>Time per work location</h2>', locationsHtml(locations)] : []),
    ...warnings.map((warning) => lineHtml('warn', warning)),
    '<h2>Evidence</h2>',
    tableHtml(
      evidence.map((row) => [row.label, evidenceText(row)]),
      0,
      ['Item', 'State'],
    ),
    lineHtml('warn', TAX_HOME_DISCLAIMER),
  ].join('\n');
}

function locationsHtml(locations: readonly WorkLocationTime[]): string {
  // The time text is split at its separators and each part kept together by itself, so that a
  // narrow column can still wrap between the parts.
  const rows = locations.map((location) => [
    location.label,
    keepTogether(formatDateKey(location.firstDay)),
    keepTogether(formatDateKey(location.expectedLastDay)),
    locationTimeDetail(location).split(' · ').map(keepTogether).join(' · '),
  ]);
  return tableHtml(rows, 0, ['Location', 'Stay began', 'Scheduled through', 'Time']);
}

/** "Attached (2 photos)" */
function evidenceText({ state, attachments }: TaxHomeEvidenceRow): string {
  const label = EVIDENCE_STATE_LABELS[state];
  // Goes by the count, which is above 0 exactly when the state is attached. The other states show
  // their label alone.
  return attachments > 0 ? `${label} (${plural(attachments, 'photo')})` : label;
}
