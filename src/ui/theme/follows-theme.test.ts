/*
 * Reads the source text under `src` instead of drawing anything, and lists the files that break a
 * rule of theming. A failure therefore names the files to change.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

const SOURCE = join(import.meta.dirname, '../..');

const filesIn = (folder: string) =>
  readdirSync(join(SOURCE, folder), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.tsx'))
    .map((file) => [join(folder, file), readFileSync(join(SOURCE, folder, file), 'utf8')] as const);

it('shows every route in the new theme', () => {
  const drawnByTheRoot = join('routes', '_layout.tsx');
  // The export must stand on a line of its own with a plain name in the brackets, or the pattern
  // misses it. Files that mention the redirects module are exempt.
  const forgetful = filesIn('routes')
    .filter(([file, text]) => file !== drawnByTheRoot && !text.includes('@/shell/redirects'))
    .filter(([, text]) => !/^export default followsTheme\(\w+\);$/m.test(text))
    .map(([file]) => file);
  expect(forgetful).toEqual([]);
});

it('shows the rows of every list in the new theme', () => {
  // Only the file of `RecyclingList` itself may use one of these list tags.
  const forgetful = ['features', 'shell', 'ui']
    .flatMap(filesIn)
    .filter(([file]) => file !== join('ui', 'components', 'recycling-list.tsx'))
    .filter(([, text]) => /<(FlashList|FlatList|SectionList|VirtualizedList)\b/.test(text))
    .map(([file]) => file);
  expect(forgetful, 'These take RecyclingList instead.').toEqual([]);
});
