import { timestampToDateKey } from '@/domain/dates/local-dates';
import type { Period } from '@/domain/dates/periods';
import {
  accountantPackageFileTitle,
  buildAccountantPackage,
  type AccountantPackage,
} from '@/domain/reports/accountant-package';
import {
  accountantPackageCsvFiles,
  accountantPackageImageFiles,
  accountantPackageToCsv,
} from '@/domain/reports/accountant-package-files';
import { accountantPackageToHtml } from '@/domain/reports/accountant-package-page';
import { taxHomeEvidenceFiles } from '@/domain/tax/tax-home-evidence';
import { buildTaxHomeReport, hasTaxHomeContent } from '@/domain/tax/tax-home-report';
import { bytesToBase64 } from '@/domain/values/base64';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { pdfPrinter } from '@/platform/pdf-printer';
import { useStore } from '@/store/store';
import { selectTaxRecords, type StoredTaxRecords } from '@/store/tax-selectors';
import { inExportFolder } from './export-folder';
import { pageWithPhotos } from './receipt-images';
import { printedBytes, shareCsv, sharePdf, type ExportFormat } from './share-file';
import { shareZip } from './share-zip';

type PackageOptions = {
  readonly includePersonal: boolean;
  /** The photos of the receipts, in the PDF; the zip always has them as files. */
  readonly pdfImages: boolean;
  /** The photos that prove the tax home, in the zip. */
  readonly taxHomePhotos: boolean;
};

/** What the accountant gets of a period, as both the screen and the files have it. */
export function previewAccountantPackage(
  period: Period,
  includePersonal: boolean,
  records: StoredTaxRecords = selectTaxRecords(useStore.getState()),
  now: Timestamp = nowIso(),
): AccountantPackage {
  // A later stay must not change what is said about a year that is being filed.
  const today = timestampToDateKey(now);
  const asOf = today < period.to ? today : period.to;
  const assignments = records.assignments.filter(({ startDate }) => startDate <= period.to);
  const taxHome = buildTaxHomeReport(records.taxHomeRecord, { ...records, assignments }, asOf);
  return buildAccountantPackage(period, records, now, {
    includePersonal,
    tax: records.rates,
    retirementInputs: records.retirementInputs,
    taxHome: hasTaxHomeContent(taxHome) ? taxHome : undefined,
  });
}

/**
 * Resolves once the share sheet has closed, with how many photos an archive lacks: the pages of a PDF
 * say so themselves.
 */
export async function exportAccountantPackage(
  period: Period,
  format: ExportFormat | 'zip',
  { includePersonal, pdfImages, taxHomePhotos }: PackageOptions,
): Promise<number> {
  const records = selectTaxRecords(useStore.getState());
  const record = previewAccountantPackage(period, includePersonal, records);
  const title = accountantPackageFileTitle(record);
  if (format === 'csv') {
    await shareCsv(title, accountantPackageToCsv(record, records));
    return 0;
  }
  if (format === 'zip') {
    const evidence = taxHomePhotos && record.taxHome ? records.taxHomeRecord : undefined;
    return shareAccountantZip(record, records, evidence);
  }
  const photos = record.receipts.map(({ id, imageUri }) => [id, imageUri] as const);
  const html = pdfImages
    ? await pageWithPhotos(photos, (images) => packageHtml(record, images))
    : packageHtml(record);
  await sharePdf(title, html);
  return 0;
}

function packageHtml(...[record, images]: Parameters<typeof accountantPackageToHtml>): string {
  return accountantPackageToHtml(record, images, useStore.getState().billingIdentity);
}

async function shareAccountantZip(
  record: AccountantPackage,
  records: StoredTaxRecords,
  evidence: StoredTaxRecords['taxHomeRecord'] | undefined,
): Promise<number> {
  const title = accountantPackageFileTitle(record);
  return shareZip(title, async (zip) => {
    await zip.addPage(title, packageHtml(record, 'beside files'));
    for (const { path, content } of accountantPackageCsvFiles(record, records)) {
      await zip.addCsv(path, content);
    }
    for (const { path, imageUri } of [
      ...accountantPackageImageFiles(record),
      ...(evidence ? taxHomeEvidenceFiles(evidence) : []),
    ]) {
      await zip.addPhoto(path, imageUri, 'readPhoto');
    }
  });
}

/** The package as a PDF without photos, for a link. Rejects where no PDF can be written. */
export async function accountantPackagePdfBase64(record: AccountantPackage): Promise<string> {
  if (!pdfPrinter.writesFiles) throw new Error('No PDF can be written here');
  const html = packageHtml(record);
  return bytesToBase64(await inExportFolder((folder) => printedBytes(html, folder)));
}
