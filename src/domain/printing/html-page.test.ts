/*
 * Checks the escaping, the page frame and the table cells by their exact HTML.
 */
import { expect, test } from 'vitest';
import { escapeHtml, htmlPage, tableHtml } from './html-page';

test('people’s text can neither end an attribute nor start an element', () => {
  // The input counts as plain text, so an "&amp;" in it is escaped once more.
  expect(escapeHtml(`<a title="Joe's">R&amp;D · Café`)).toBe(
    '&lt;a title=&quot;Joe&#39;s&quot;&gt;R&amp;amp;D · Café',
  );
});

test('a page holds the brand header and then the body as it was given', () => {
  // "$&" and "$1" would change if the body were put in as a replacement string.
  const page = htmlPage('<h1>$& $1</h1>');
  expect(page).toMatch(/^<!DOCTYPE html>\n<html>/);
  expect(page).toMatch(/<\/header>\n<h1>\$& \$1<\/h1>\n<\/body><\/html>$/);
  // Nothing is fetched while printing.
  expect(page.replace('http://www.w3.org/2000/svg', '')).not.toMatch(/https?:|<script|<link/);
});

test('a detail stands below its text, and first where there is none', () => {
  const issuers = ['ABEM', ''].map((text) => [{ text, detail: 'Northstar' }]);
  expect(tableHtml(issuers, 0)).toContain(
    '<td>ABEM<br><span class="muted">Northstar</span></td></tr>\n<tr><td><span class="muted">Northstar</span></td>',
  );
});
