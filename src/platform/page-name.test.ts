/*
 * Two printings overlap here: the later name holds the title until it ends, and the screen name
 * set during the first, Income, comes back once neither is left.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { pageName } from './page-name';

const page = { title: 'Velno' };

beforeAll(() => void vi.stubGlobal('document', page));
afterAll(() => void vi.unstubAllGlobals());

it('has the name of its screen after printing, also when that has changed meanwhile', () => {
  pageName.set('Invoice');
  const endInvoice = pageName.print('INV-0007');
  pageName.set('Income');
  const endSummary = pageName.print('Tax summary 2026');
  expect(page.title).toBe('Tax summary 2026');
  endInvoice();
  expect(page.title).toBe('Tax summary 2026');
  endSummary();
  expect(page.title).toBe('Income');
});
