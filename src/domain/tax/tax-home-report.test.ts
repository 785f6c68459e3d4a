/*
 * Checks the tax home report as CSV and HTML, together with the evidence names and states it
 * shares with the export. The first test takes one record with a long stay through the whole
 * report; the last starts from an empty record.
 */
import { expect, test } from 'vitest';
import { parseCsv, toCsv } from '../printing/csv';
import { EMPTY_TAX_HOME_RECORD, type TaxHomeRecord } from '../records/tax-home-record';
import { assignmentOf, hospitalOf } from '../shifts/test-records';
import { evidenceStateText, taxHomeEvidenceFiles } from './tax-home-evidence';
import { evidenceItem } from './tax-home-record';
import {
  buildTaxHomeReport,
  evidenceSummary,
  hasTaxHomeContent,
  TAX_HOME_DISCLAIMER,
  taxHomeReportBodyHtml,
  taxHomeReportCsvLines,
} from './tax-home-report';

/**
 * Fixed, so that day counts and dates in the expected texts do not depend on when the tests run.
 */
const TODAY = '2026-11-30';
const NOTHING = { assignments: [], hospitals: [] };

const photo = (imageUri: string) => ({ id: imageUri, imageUri, addedAt: `${TODAY}T12:00:00.000Z` });

/**
 * Holds one kind with photos, one marked without photos and one marked as not there. The mortgage
 * is left out, to cover a kind with no entry.
 */
const record: TaxHomeRecord = {
  answers: { returns_home: 'no' },
  evidence: {
    drivers_license: { onFile: true, attachments: [photo('a/front.JPEG'), photo('b/back')] },
    utilities: { onFile: true, attachments: [] },
    voter_registration: { onFile: false, attachments: [] },
  },
};

// The stay has not reached a year, neither so far nor as scheduled, but is long enough for a
// warning.
test('the report as a spreadsheet', () => {
  const report = buildTaxHomeReport(
    record,
    {
      assignments: [
        assignmentOf('a', { hospitalId: 'mercy', startDate: '2026-01-01', endDate: '2026-12-04' }),
      ],
      hospitals: [hospitalOf('mercy', { name: 'Mercy', location: 'Duluth, MN' })],
      taxHome: { address: ' 9 Pecan St ', state: 'TX' },
    },
    TODAY,
  );
  const warning =
    'Mercy (Duluth, MN): 10.9 months so far. Plan when this stay ends; travel costs here stop being deductible once work here lasts or is expected to last over a year.';
  // Both ends of the stay count: January 1 to November 30 is 334 days, to December 4 it is 338.
  // Numbers come back from the CSV as text, and the blank lines between the sections are not in
  // the parsed result.
  expect(parseCsv(toCsv(taxHomeReportCsvLines(report)))).toEqual([
    ['Tax home', '9 Pecan St · TX'],
    ['Status', 'Not assessed', 'Answer the three core questions to see your tax-home status.'],
    ['', 'Rarely returning home weakens the claim that it is still your main home.'],
    ['Work location', 'Stay began', 'Scheduled through', 'Days so far', 'Days scheduled'],
    ['Mercy (Duluth, MN)', '2026-01-01', '2026-12-04', '334', '338'],
    ['', warning],
    ['Evidence', 'State'],
    ['Mortgage or lease', 'Missing'],
    ['Utility bills', 'On file'],
    ['Voter registration', 'Missing'],
    ["Driver's license", 'Attached (2 photos)'],
    [TAX_HOME_DISCLAIMER],
  ]);
  // The attached license and the marked utilities count; the two missing ones do not.
  expect(evidenceSummary(report)).toBe('2 of 4 evidence items');
  // With evidence and answers taken away, the warning alone is enough to show the report.
  expect(
    hasTaxHomeContent({
      ...report,
      evidence: [],
      assessment: { ...report.assessment, answered: 0 },
    }),
  ).toBe(true);
});

// Covers an ending in capitals, which is lowered, and a path without one, which gets "jpg".
test('photos of documents get names that tell what they show', () => {
  expect(taxHomeEvidenceFiles(record)).toEqual([
    { imageUri: 'a/front.JPEG', path: 'tax-home-evidence/drivers-license-1.jpeg' },
    { imageUri: 'b/back', path: 'tax-home-evidence/drivers-license-2.jpg' },
  ]);
  // Here an attached item reads as a count of photos, shorter than the "Attached (2 photos)" of
  // the report.
  const texts = (['drivers_license', 'utilities', 'mortgage_or_lease'] as const).map((kind) =>
    evidenceStateText(evidenceItem(record, kind)),
  );
  expect(texts).toEqual(['2 photos', 'On file', 'Missing']);
});

// Even an empty report can be printed, so hiding it is up to the caller.
test('without any answer, evidence or long stay there is nothing to show', () => {
  const report = buildTaxHomeReport(EMPTY_TAX_HOME_RECORD, NOTHING, TODAY);
  expect(hasTaxHomeContent(report)).toBe(false);
  expect(taxHomeReportCsvLines(report)[0]).toEqual(['Tax home', 'Not set']);
  // With no tax home set, the date stands alone, without a trailing separator.
  expect(taxHomeReportBodyHtml(report)).toContain('<p class="muted">As of Nov 30, 2026</p>');
});
