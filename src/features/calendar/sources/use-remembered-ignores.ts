/*
 * Turns the stored ignore patterns into rows of id, title and scope, in their stored order. A
 * title comes from the pattern itself, else from the first candidate whose event it matches, else
 * from a general wording for its kind.
 */
import { matchesIgnorePattern } from '@/domain/calendar/detection/ignore-patterns';
import type { IgnorePattern, IgnorePatternKind } from '@/domain/records/ignore-pattern';
import { capitalized } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';

const SCOPES: Readonly<Record<IgnorePatternKind, string>> = {
  event: 'This event only',
  title: 'Every event with this title',
  series: 'The whole recurring series',
};

/** A rule of what to ignore, in words for the settings. */
export type RememberedIgnore = {
  readonly id: Id;
  readonly title: string;
  readonly scope: string;
};

/** What the title of a pattern says when neither it nor an event does. */
function plainTitle({ kind, value }: IgnorePattern): string {
  // Only a pattern of this kind holds a title as its value; for the others the value is not shown.
  if (kind === 'title') return capitalized(value);
  return kind === 'series' ? 'Recurring event' : 'Calendar event';
}

/**
 * Both parts of the state are named because the titles can depend on the candidates too.
 */
const selectRememberedIgnores = selector(
  ['ignorePatterns', 'candidates'],
  ({ ignorePatterns, candidates }): readonly RememberedIgnore[] =>
    ignorePatterns.map((pattern) => {
      const alone = [pattern];
      // Kept as a function so that the candidates are searched only for a pattern without a title
      // of its own.
      const matched = () => candidates.find(({ event }) => matchesIgnorePattern(event, alone));
      const title = pattern.title || matched()?.event.title || plainTitle(pattern);
      return { id: pattern.id, title, scope: SCOPES[pattern.kind] };
    }),
);

export function useRememberedIgnores(): readonly RememberedIgnore[] {
  return useStore(selectRememberedIgnores);
}
