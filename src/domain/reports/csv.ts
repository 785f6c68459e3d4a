/** A cell without content is an empty text. */
export type CsvCell = string | number;

/** The rows as spreadsheets read them; an empty row becomes a blank line. */
export function toCsv(rows: readonly (readonly CsvCell[])[]): string {
  return rows.map((row) => row.map(csvCell).join(',')).join('\n');
}

export function csvCell(value: CsvCell): string {
  const text = spreadsheetSafe(String(value));
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/**
 * Keeps a spreadsheet from running text that others wrote, such as a merchant's name, as a formula.
 * Negative amounts stay numbers.
 */
export function spreadsheetSafe(text: string): string {
  if (!/^[=+\-@\t\r]/.test(text) || /^-?\d+(\.\d+)?$/.test(text)) return text;
  return `'${text}`;
}

const OPENING_QUOTE = /[^\S\n]*"/y;
const CELL_END = /[,\n]/g;

/**
 * Reads the rows of a spreadsheet or bank export, without the blank ones. Some banks write quotes
 * into their descriptions as they stand. So only a quote that begins a cell encloses it: any other
 * would take all lines up to the next one into a single cell.
 */
export function parseCsv(text: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let position = text.startsWith('\uFEFF') ? 1 : 0;
  while (position <= text.length) {
    const quoted = quotedText(text, position);
    const rest = quoted?.end ?? position;
    CELL_END.lastIndex = rest;
    const end = CELL_END.exec(text)?.index ?? text.length;
    row.push(`${quoted?.content ?? ''}${text.slice(rest, end).replaceAll('\r', '')}`.trim());
    if (text[end] !== ',') {
      if (row.some((cell) => cell !== '')) rows.push(row);
      row = [];
    }
    position = end + 1;
  }
  return rows;
}

/** What stands between the quotes that open at the position, and where it goes on after them. */
function quotedText(text: string, position: number): { content: string; end: number } | undefined {
  OPENING_QUOTE.lastIndex = position;
  if (!OPENING_QUOTE.test(text)) return undefined;

  let content = '';
  let start = OPENING_QUOTE.lastIndex;
  for (;;) {
    const quote = text.indexOf('"', start);
    if (quote === -1) return { content: content + text.slice(start), end: text.length };
    content += text.slice(start, quote);
    if (text[quote + 1] !== '"') return { content, end: quote + 1 };
    content += '"';
    start = quote + 2;
  }
}
