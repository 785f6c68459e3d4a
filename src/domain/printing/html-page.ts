import type { BillingIdentity } from '../records/billing-identity';
import { textStart } from '../text/text-start';

/** The logo as every printed page carries it: the badge and the name, drawn without any font. */
export const BRAND_LOGO_SVG = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 134 40" height="22" role="img" aria-label="Velno"><rect width="40" height="40" rx="10" fill="#0B6E64"/><path d="M13 7H23L30 14V31A2 2 0 0 1 28 33H12A2 2 0 0 1 10 31V9A2 2 0 0 1 12 7Z" fill="#FFFFFF"/><path d="M23 7V12A2 2 0 0 0 25 14H30Z" fill="#9FD4CB"/><path d="M13 23H16.5L18.5 18L21.5 28L23.5 23H27" fill="none" stroke="#0B6E64" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/><path d="M52 10L60 30L68 10M74 23H87A6.5 7 0 1 0 85 28.1M94 9V30M101 16V30M101 22A5.5 6 0 0 1 112 22V30M118.5 23A6.5 7 0 1 0 131.5 23A6.5 7 0 1 0 118.5 23" fill="none" stroke="#101828" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"/></svg>`;

export const brandHeaderHtml = `<header class="brand">${BRAND_LOGO_SVG}</header>`;

// The margin belongs to the sheet: one of the body would stand only above the first page and below
// the last. A heading stays with what it names. A long word breaks, or it would make the printer
// shrink the whole report; in a table only such a word does, or each column would break its own.
const STYLES = `
@page { margin: 32px; }
body { margin: 0; font: 12px system-ui, -apple-system, Helvetica, Arial, sans-serif; color: #111; overflow-wrap: anywhere; }
h1 { margin: 0; font-size: 20px; }
h2 { margin: 24px 0 0; font-size: 15px; }
h2, h3 { break-after: avoid; page-break-after: avoid; }
table { width: 100%; margin-top: 16px; border-collapse: collapse; }
th, td { padding: 6px; border-bottom: 1px solid #ddd; text-align: left; }
th, td { overflow-wrap: normal; }
td.long { overflow-wrap: anywhere; }
th.n, td.n { text-align: right; }
.total tr:last-child td { font-weight: bold; }
.dense h2 { margin-top: 16px; }
.dense table { margin-top: 8px; }
.dense th, .dense td { padding: 2px 6px; }
.contents { columns: 2; }
.ended > table > * > tr:nth-last-child(-n+3) { break-after: avoid; page-break-after: avoid; }
.end > td { padding: 0; border: none; overflow-wrap: anywhere; }
.end > td > div { width: 0; min-width: 100%; }
thead { display: table-header-group; }
tr { break-inside: avoid; page-break-inside: avoid; }
.sum { margin-top: 12px; font-size: 14px; }
.due { font-size: 18px; font-weight: bold; }
.muted { color: #777; }
.warn { color: #a15c00; }
.att, .brk { break-before: page; page-break-before: always; }
.att img { width: 100%; height: 900px; object-fit: contain; object-position: 0 0; }
.from { margin: 0 0 4px; }
.pay { margin-top: 24px; padding: 12px; border: 1px solid #ddd; break-inside: avoid; page-break-inside: avoid; break-before: avoid; page-break-before: avoid; }
.brand { margin: 0 0 20px; padding-bottom: 12px; border-bottom: 1px solid #ddd; -webkit-print-color-adjust: exact; print-color-adjust: exact; }
.brand svg { display: block; width: auto; height: 22px; }
`;

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** Makes a text safe as content and as an attribute's value. */
export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => ENTITIES[character]!);
}

/** Whose a paper is. Without a profile, nobody's. */
export type PaperOwner = Pick<BillingIdentity, 'name' | 'business' | 'npi'> | null;

/**
 * The printable page of a report, under the name of whose it is. Whoever writes the body escapes what
 * people entered.
 */
export function htmlPage(body: string, title = '', owner: PaperOwner = null): string {
  const text = ownerText(owner);
  const ownerHtml = text && `<p class="from">${escapeHtml(text)}</p>\n`;
  return sheetsHtml(ownerHtml + body, [title, ownerName(owner)]);
}

/** "Ada Lindholm, MD · Lindholm Medicine PLLC · NPI 1234567893"; empty where nobody is named. */
export function ownerText(owner: PaperOwner | undefined): string {
  const { name, business, npi } = owner ?? {};
  const texts = [name, business, npi?.trim() && `NPI ${npi.trim()}`];
  return texts.filter((text) => text?.trim()).join(' · ');
}

/** What a paper's foot calls its owner. */
export function ownerName(owner: PaperOwner | undefined): string | undefined {
  return owner?.business?.trim() || owner?.name;
}

/** The printable page of a paper that names its owner itself. The foot tells its sheets apart. */
export function sheetsHtml(body: string, foot: readonly (string | undefined)[]): string {
  return `<!DOCTYPE html>
<html><head><meta charset="utf-8"><style>${STYLES}${footStyles(foot)}</style></head>
<body>
${brandHeaderHtml}
${body}
</body></html>`;
}

/** More might need a second line, which would leave the margin. */
const FOOT_LENGTH = 80;

/** Printing views that don't know feet leave them out. At the edge many printers print nothing. */
function footStyles(foot: readonly (string | undefined)[]): string {
  const text = textStart(foot.filter((part) => part?.trim()).join(' · '), FOOT_LENGTH);
  const look =
    'vertical-align: top; padding-top: 6px; font-size: 9px; color: #777; white-space: nowrap;';
  return `@page {
@bottom-left { content: "${cssText(text)}"; ${look} }
@bottom-right { content: "Page " counter(page) " of " counter(pages); ${look} }
}
`;
}

/** Makes a text safe within a style, where HTML's own way doesn't help. */
function cssText(text: string): string {
  return text.replace(/[^a-z0-9 ]/giu, (sign) => `\\${sign.codePointAt(0)!.toString(16)} `);
}

/** How the money gets to whom it is owed; nothing where the profile doesn't say. */
export function howToPayHtml(paymentInstructions: string | undefined, amount = ''): string {
  if (!paymentInstructions?.trim()) return '';
  const title = ['How to pay', amount].filter(Boolean).join(' ');
  return `<div class="pay"><b>${title}</b><br>${textLinesHtml([paymentInstructions])}</div>`;
}

/** Longer than any word of a language that a report is likely to hold. */
const LONG_WORD = /\S{25}/;

/** What a cell of a table says; a detail stands below it, in grey. */
export type TableCell = string | { text: string; detail: string };

/**
 * A table. The last columns, as many as `figures` says, hold amounts and are set to the right;
 * columns with texts may follow them.
 */
export function tableHtml(
  rows: readonly (readonly TableCell[])[],
  figures: number,
  head?: readonly string[],
  textsAfter = 0,
): string {
  const rowHtml = (cells: readonly TableCell[], tag: 'td' | 'th') =>
    `<tr>${cells
      .map((cell, column) => {
        const { text, detail } = typeof cell === 'string' ? { text: cell, detail: '' } : cell;
        const fromEnd = cells.length - textsAfter - column;
        const isFigure = 0 < fromEnd && fromEnd <= figures;
        const look = isFigure ? 'n' : LONG_WORD.test(text) ? 'long' : '';
        const below = detail && `${text && '<br>'}<span class="muted">${escapeHtml(detail)}</span>`;
        return `<${tag}${look && ` class="${look}"`}>${escapeHtml(text)}${below}</${tag}>`;
      })
      .join('')}</tr>`;
  const headHtml = head ? `<thead>${rowHtml(head, 'th')}</thead>` : '';
  const bodyHtml = rows.map((cells) => rowHtml(cells, 'td')).join('\n');
  return `<table>${headHtml}<tbody>${bodyHtml}${TABLE_END}`;
}

const TABLE_END = '</tbody></table>';

/**
 * A table with a block below it that stands on one sheet, together with the last two rows. It is a
 * row, too: a block behind a table that goes over several sheets is parted from it, whatever its
 * style says.
 */
export function tableWithEndHtml(table: string, columns: number, end: string): string {
  const row = `<tr class="end"><td colspan="${columns}"><div>${end}</div></td></tr>`;
  return `<div class="ended">${table.slice(0, -TABLE_END.length)}\n${row}${TABLE_END}</div>`;
}

/** A table whose last row sums up the others. */
export function totaledTableHtml(...table: Parameters<typeof tableHtml>): string {
  return `<div class="total">${tableHtml(...table)}</div>`;
}

/** A line of text with a look of its own, as the page's styles name it. */
export function lineHtml(look: 'sum' | 'due' | 'muted' | 'warn', text: string): string {
  return `<p class="${look}">${escapeHtml(text)}</p>`;
}

/** Texts below each other, without the blank ones; their own line feeds are kept. */
export function textLinesHtml(texts: readonly (string | undefined)[]): string {
  return texts
    .filter((text) => text?.trim())
    .map((text) => escapeHtml(text!.trim()).replaceAll('\n', '<br>'))
    .join('<br>');
}
