/*
 * Turns the user's choice to ignore something into a stored pattern, and tests events against the
 * patterns stored so far. A pattern keeps its kind and a single value read from the event. For
 * testing, each pattern is rewritten as an extraction rule whose effect is "not a shift", so
 * matchingRules does the comparing and this code needs no matching of its own.
 */
import type { CalendarEvent } from '../../records/calendar-event';
import type { ExtractionRule, ExtractionRuleMatchKind } from '../../records/extraction-rule';
import type { IgnorePattern, IgnorePatternKind } from '../../records/ignore-pattern';
import { titleKey } from '../../text/fold-text';
import type { Id } from '../../values/id';
import { remembered } from '../../values/remembered';
import type { Timestamp } from '../../values/timestamp';
import { matchingRules } from './extraction-rules';

const MATCH_KINDS: Record<IgnorePatternKind, ExtractionRuleMatchKind> = {
  event: 'event',
  series: 'series',
  title: 'titleKey',
};

/** Remembers that the user ignores this event, its series, or every event titled like it. */
export function createIgnorePattern(
  event: CalendarEvent,
  kind: IgnorePatternKind,
  { now, createId }: { now: Timestamp; createId: (prefix: string) => Id },
): IgnorePattern {
  return {
    id: createId('ign'),
    kind,
    value: patternValue(event, kind),
    title: event.title,
    createdAt: now,
  };
}

function patternValue(event: CalendarEvent, kind: IgnorePatternKind): string {
  switch (kind) {
    case 'event':
      return event.externalId;
    case 'series':
      // An event outside a series has no recurring id, so its own external id stands in and the
      // pattern still has a value.
      return event.recurringEventId || event.externalId;
    case 'title':
      return titleKey(event.title);
  }
}

/** An ignore pattern in the form of the rule that it stands for. */
export function ignorePatternRule(pattern: IgnorePattern): ExtractionRule {
  return {
    id: pattern.id,
    match: { kind: MATCH_KINDS[pattern.kind], value: pattern.value },
    effect: { isShift: false },
    ...(pattern.title !== undefined && { title: pattern.title }),
    createdAt: pattern.createdAt,
    updatedAt: pattern.createdAt,
  };
}

/**
 * The rewritten rules are remembered by their list, so that testing many events against one list
 * needn't rewrite it for each of them.
 */
const patternRules = remembered((patterns: readonly IgnorePattern[]) =>
  patterns.map(ignorePatternRule),
);

export function matchesIgnorePattern(
  event: CalendarEvent,
  patterns: readonly IgnorePattern[],
): boolean {
  return matchingRules(event, patternRules(patterns)).length > 0;
}
