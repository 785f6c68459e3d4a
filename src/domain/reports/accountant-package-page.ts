/*
 * Lays out the printable accountant's package as HTML: a cover, the sections, and pages of photos
 * when images are given. How the photos reach the reader is settled first, because both the cover
 * and the receipts section put it in words. The sections are built before the cover, whose table
 * of contents is made of their titles. Most section bodies come from the other report modules; the
 * order, the list of receipts and the heading of the mileage log are added here.
 */
import { incomeSummaryBodyHtml } from '../billing/income-report';
import { formatDateKey, formatDateTime } from '../dates/format-dates';
import { currencyNotes } from '../money/currency-conversion';
import { formatCents } from '../money/format-cents';
import { TAX_DISCLAIMER } from '../printing/disclaimers';
import { escapeHtml, htmlPage, lineHtml, tableHtml, type PaperOwner } from '../printing/html-page';
import { EXPENSE_CATEGORY_LABELS } from '../records/receipt-category';
import { stateSummaryBodyHtml } from '../tax/state-summary-report';
import { taxHomeReportBodyHtml } from '../tax/tax-home-report';
import { taxSummaryBodyHtml } from '../tax/tax-summary-report';
import { keepTogether, plural } from '../text/phrases';
import {
  accountantPackageSummaryLines,
  accountantPackageTitle,
  hasIncome,
  personalReceiptsText,
  type AccountantPackage,
} from './accountant-package';
import { RECEIPT_IMAGES_DIR } from './accountant-package-files';
import {
  attachmentsHtml,
  mileageHtml,
  reportBodyHtml,
  type ReceiptImages,
} from './expense-report-page';

/** How the reader gets the photos of the receipts; nothing where no receipt has one. */
type PhotosCome = 'as pages' | 'as files' | 'not at all' | undefined;

/**
 * The printable package. With images, a page for the photo of each receipt follows; beside files, the
 * photos lie in their folder.
 */
export function accountantPackageToHtml(
  record: AccountantPackage,
  images?: ReceiptImages | 'beside files',
  owner?: PaperOwner,
): string {
  // Leaves only real images for `photosHtml`. An empty map still counts as images.
  const pages = images === 'beside files' ? undefined : images;
  const photosCome = howPhotosCome(record, images);
  const sections = sectionsOf(record, photosCome);
  return htmlPage(
    [
      coverHtml(
        record,
        photosCome,
        sections.map(({ title }) => title),
      ),
      ...sections.map(({ body }) => `<section class="brk">${body}</section>`),
      pages ? photosHtml(record, pages) : '',
    ].join('\n'),
    accountantPackageTitle(record),
    owner,
  );
}

function howPhotosCome(
  { receipts }: AccountantPackage,
  images: ReceiptImages | 'beside files' | undefined,
): PhotosCome {
  // The order of the checks matters. Without any photo nothing is said of images, whatever was
  // passed; and `'beside files'` is a truthy string, which the last line would take for images to
  // print.
  if (!receipts.some(({ imageUri }) => imageUri)) return undefined;
  if (images === 'beside files') return 'as files';
  return images ? 'as pages' : 'not at all';
}

function coverHtml(
  record: AccountantPackage,
  photosCome: PhotosCome,
  contents: readonly string[],
): string {
  const generated = `Generated ${formatDateTime(record.generatedAt)}`;
  const summary = accountantPackageSummaryLines(record).map(({ label, value }) => [label, value]);
  // The titles are plain text and are escaped here, as that of an expense report carries the
  // assignment's own title. File names are mentioned only when the photos lie beside the page as
  // files.
  return [
    `<h1>${escapeHtml(accountantPackageTitle(record))}</h1>`,
    lineHtml('muted', `${generated} · ${personalReceiptsText(record)}`),
    tableHtml(summary, 1),
    '<h2>Contents</h2>',
    `<ol class="contents">${contents.map((title) => `<li>${escapeHtml(title)}</li>`).join('')}</ol>`,
    lineHtml(
      'muted',
      `Receipt references (date_merchant_amount) match the Reference column of the accompanying CSV${photosCome === 'as files' ? ' and the receipt image file names' : ''}.`,
    ),
    ...currencyNotes(record).map((note) => lineHtml('warn', note)),
    lineHtml('warn', TAX_DISCLAIMER),
  ].join('\n');
}

/**
 * `title` is plain text for the contents alone; `body` is finished HTML, put in as it is, and
 * brings its own heading.
 */
type Section = { title: string; body: string };

function sectionsOf(record: AccountantPackage, photosCome: PhotosCome): Section[] {
  const { tax, income, states, taxHome, mileage, assignments, receipts } = record;
  // The order here is that of the contents and of the pages alike. A section without data is
  // `false` or `undefined` and gets neither a line nor a page; the Schedule C summary is always
  // there.
  const sections: (Section | false | undefined)[] = [
    { title: 'Schedule C summary', body: taxSummaryBodyHtml(tax) },
    hasIncome(income) && { title: 'Income', body: incomeSummaryBodyHtml(income) },
    states.rows.length > 0 && { title: 'Work by state', body: stateSummaryBodyHtml(states) },
    taxHome && { title: 'Tax home and one-year rule', body: taxHomeReportBodyHtml(taxHome) },
    mileage.length > 0 && { title: 'Mileage log', body: mileageLogHtml(record) },
    ...assignments.map((report) => ({
      title: `Expense report — ${report.title}`,
      body: reportBodyHtml(report),
    })),
    receipts.length > 0 && {
      title: photosCome === 'as pages' ? 'Receipts and images' : 'Receipts',
      body: receiptsHtml(record, photosCome),
    },
  ];
  // The two comparisons also narrow the type to `Section`.
  return sections.filter((section) => section !== false && section !== undefined);
}

function mileageLogHtml({ period, mileage, mileageTotals }: AccountantPackage): string {
  const title = `${period.label} mileage log (IRS standard rate)`;
  return `<h1>${escapeHtml(title)}</h1>\n${mileageHtml(mileage, mileageTotals)}`;
}

/**
 * Each text continues the sentence on the number of receipts and so starts with a semicolon: "12
 * receipts for 2026; images follow, one per page."
 */
const PHOTOS_TEXT: Readonly<Record<NonNullable<PhotosCome>, string>> = {
  'as pages': '; images follow, one per page',
  'as files': `; images are separate files in the ${RECEIPT_IMAGES_DIR} folder, named by reference`,
  'not at all': '; images aren’t included',
};

function receiptsHtml(record: AccountantPackage, photosCome: PhotosCome): string {
  const { period, receipts, references, receiptTotals } = record;
  const images = photosCome ? PHOTOS_TEXT[photosCome] : '';
  // Every row needs its entry in `references`. The image column tells that a receipt has a photo,
  // not that the photo could be loaded. Amounts are in the receipt's own currency, whereas the
  // total below is in US dollars.
  const rows = receipts.map((receipt) => [
    references.get(receipt.id)!,
    EXPENSE_CATEGORY_LABELS[receipt.category],
    keepTogether(receipt.classification.replace('_', ' ')),
    receipt.imageUri ? 'Image' : '—',
    formatCents(receipt.amountCents, receipt.currency),
  ]);
  return [
    '<h1>Receipts</h1>',
    lineHtml('muted', `${plural(receipts.length, 'receipt')} for ${period.label}${images}.`),
    tableHtml(rows, 1, ['Reference', 'Category', 'Type', 'Image', 'Amount']),
    lineHtml('sum', `Total: ${formatCents(receiptTotals.allCents)}`),
  ].join('\n');
}

/**
 * Chosen by `imageUri`, not by what `images` holds: a receipt whose photo is missing from the map
 * still gets its page, which then says that no image is attached. The heading starts with the
 * reference, so a page can be matched to its row in the table.
 */
function photosHtml({ receipts, references }: AccountantPackage, images: ReceiptImages): string {
  const attachments = receipts
    .filter(({ imageUri }) => imageUri)
    .map(({ id, date, merchant, amountCents }) => ({
      receiptId: id,
      date,
      merchant,
      totalCents: amountCents,
      heading: `${references.get(id)} · ${formatDateKey(date)}`,
    }));
  return attachmentsHtml(attachments, images);
}
