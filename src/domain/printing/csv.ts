/** A cell without content is an empty text. */
export type CsvCell = string | number;

/** A column of a table: its title, and what stands below it for each record. */
export type CsvColumn<Row> = readonly [title: string, cell: (row: Row) => CsvCell];

/** The titles, and a line for each record. */
export function csvTable<Row>(
  columns: readonly CsvColumn<Row>[],
  rows: readonly Row[],
): CsvCell[][] {
  return [
    columns.map(([title]) => title),
    ...rows.map((row) => columns.map(([, cell]) => cell(row))),
  ];
}

/** A line below a table, such as its sums, that fills some columns and ends with the last of them. */
export function csvLineBelow<Title extends string>(
  columns: readonly (readonly [title: Title, ...unknown[]])[],
  cells: Readonly<Partial<Record<NoInfer<Title>, CsvCell>>>,
): CsvCell[] {
  const titles: readonly Title[] = columns.map(([title]) => title);
  const last = Math.max(...titles.map((title, column) => (title in cells ? column : 0)));
  return titles.slice(0, last + 1).map((title) => cells[title] ?? '');
}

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

/** What begins a quoted cell, and what ends any. */
const COMMAS = { quote: /[^\S\n]*"/y, end: /[,\n]/g };
/** So spreadsheets hand over what is copied out of them. */
const TABS = { quote: /[^\S\n\t]*"/y, end: /[\t\n]/g };
type Cells = typeof COMMAS;

function cellsOf(text: string): Cells {
  const titles = text.split('\n').find((line) => /[,\t]/.test(line)) ?? '';
  return titles.split('\t').length > titles.split(',').length ? TABS : COMMAS;
}

/**
 * Reads the rows of a spreadsheet or bank export, without the blank ones. Some banks write quotes
 * into their descriptions as they stand. So only a quote that begins a cell encloses it: any other
 * would take all lines up to the next one into a single cell.
 */
export function parseCsv(text: string): string[][] {
  const cells = cellsOf(text);
  const rows: string[][] = [];
  let row: string[] = [];
  let position = text.startsWith('\uFEFF') ? 1 : 0;
  while (position <= text.length) {
    const quoted = quotedText(text, position, cells);
    const rest = quoted?.end ?? position;
    cells.end.lastIndex = rest;
    const end = cells.end.exec(text)?.index ?? text.length;
    row.push(`${quoted?.content ?? ''}${text.slice(rest, end).replaceAll('\r', '')}`.trim());
    if (end === text.length || text[end] === '\n') {
      if (row.some((cell) => cell !== '')) rows.push(row);
      row = [];
    }
    position = end + 1;
  }
  return rows;
}

/** What stands between the quotes that open at the position, and where it goes on after them. */
function quotedText(
  text: string,
  position: number,
  { quote: opening }: Cells,
): { content: string; end: number } | undefined {
  opening.lastIndex = position;
  if (!opening.test(text)) return undefined;

  let content = '';
  let start = opening.lastIndex;
  for (;;) {
    const quote = text.indexOf('"', start);
    if (quote === -1) return { content: content + text.slice(start), end: text.length };
    content += text.slice(start, quote);
    if (text[quote + 1] !== '"') return { content, end: quote + 1 };
    content += '"';
    start = quote + 2;
  }
}
