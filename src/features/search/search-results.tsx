/*
 * Draws search hits as rows, grouped in one card for each kind of record, and works out the path
 * that a hit opens. Rows don't navigate: they hand the whole document to onOpen, and the screen
 * turns it into a path with resultHref.
 */
import type { Href } from 'expo-router';
import { memo } from 'react';
import { formatCents } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { SearchResultType } from '@/domain/records/recent-search';
import type { SearchDocument } from '@/domain/search/search-document';
import type { SearchGroup } from '@/domain/search/search-records';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import type { IconName } from '@/ui/theme/icon-name';

const ICONS: Readonly<Record<SearchResultType, IconName>> = {
  shift: 'time-outline',
  assignment: 'briefcase-outline',
  receipt: 'receipt-outline',
  trip: 'car-outline',
  invoice: 'document-text-outline',
  credential: 'ribbon-outline',
  offer: 'pricetags-outline',
};

const resultIcon = (type: SearchResultType) => ICONS[type];

/** Every kind of record has a screen of its own, at a path that begins with the kind. */
export function resultHref({ type, id, parentId = '' }: SearchDocument): Href {
  // An invoice is addressed by its assignment as well, so its parentId travels along as
  // assignmentId. The other kinds need only the path.
  const pathname = pathTo(type, id);
  return type === 'invoice' ? { pathname, params: { assignmentId: parentId } } : pathname;
}

export type OpenResult = (document: SearchDocument) => void;

type GroupProps = { group: SearchGroup; onOpen: OpenResult };

/** The best hits of one kind. */
export const ResultGroup = memo(function ResultGroup({ group, onOpen }: GroupProps) {
  // total counts the matches and hits holds those that are drawn. With 5 hits of 12 the footer
  // says "Top 5 of 12"; when both are equal there is no footer.
  const { label, hits, total } = group;
  return (
    <Card
      title={label}
      footer={
        total > hits.length
          ? `Top ${hits.length} of ${total}. Add a word to narrow them.`
          : undefined
      }
    >
      {hits.map(({ document }) => (
        <ResultRow key={document.id} document={document} onOpen={onOpen} />
      ))}
    </Card>
  );
});

type RowProps = { document: SearchDocument; onOpen: OpenResult };

export const ResultRow = registerListRow(function ResultRow({ document, onOpen }: RowProps) {
  // The amount wins over the day. Only undefined falls back to the day, so an amount of 0 still
  // shows as money.
  const { type, title, subtitle, day, amountCents, currency } = document;
  return (
    <ListRow
      icon={resultIcon(type)}
      title={title}
      subtitle={subtitle}
      value={amountCents === undefined ? day : formatCents(amountCents, currency)}
      onPress={() => onOpen(document)}
    />
  );
});
