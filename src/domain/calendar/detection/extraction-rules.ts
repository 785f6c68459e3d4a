import type { CalendarEvent } from '../../records/calendar-event';
import type {
  ExtractionRule,
  ExtractionRuleEffect,
  ExtractionRuleMatch,
  ExtractionRuleMatchKind,
} from '../../records/extraction-rule';
import { compareText } from '../../text/compare-text';
import { titleKey } from '../../text/fold-text';
import { appendTo } from '../../values/append-to';
import { remembered } from '../../values/remembered';

/** What a rule says about an event's fields; whether the event is a shift is another matter. */
export type FieldEffect = Pick<ExtractionRuleEffect, 'type' | 'hospitalId' | 'assignmentId'>;

const NARROWEST_FIRST: readonly ExtractionRuleMatchKind[] = ['event', 'series', 'titleKey'];

/** What an event is known by to rules of a kind; nothing for an event outside any series. */
export function matchValueOf(
  event: CalendarEvent,
  kind: ExtractionRuleMatchKind,
): string | undefined {
  switch (kind) {
    case 'event':
      return event.externalId;
    case 'series':
      return event.recurringEventId || undefined;
    case 'titleKey':
      return titleKey(event.title);
  }
}

export function matchesRule(event: CalendarEvent, match: ExtractionRuleMatch): boolean {
  return matchValueOf(event, match.kind) === match.value;
}

/** The place of the rule with this match in the list, or -1. */
export function ruleIndexOf(rules: readonly ExtractionRule[], match: ExtractionRuleMatch): number {
  return rules.findIndex(
    (rule) => rule.match.kind === match.kind && rule.match.value === match.value,
  );
}

const rulesByMatch = remembered((rules: readonly ExtractionRule[]) => {
  const byMatch = new Map<string, ExtractionRule[]>();
  for (const rule of [...rules].sort((a, b) => compareText(a.id, b.id))) {
    appendTo(byMatch, matchKey(rule.match), rule);
  }
  return byMatch;
});

function matchKey({ kind, value }: ExtractionRuleMatch): string {
  return `${kind}:${value}`;
}

/** The rules that match an event, the narrowest first, among equals the one with the lowest id. */
export function matchingRules(
  event: CalendarEvent,
  rules: readonly ExtractionRule[],
): ExtractionRule[] {
  if (rules.length === 0) return [];
  const byMatch = rulesByMatch(rules);
  return NARROWEST_FIRST.flatMap((kind) => {
    const value = matchValueOf(event, kind);
    return value === undefined ? [] : (byMatch.get(matchKey({ kind, value })) ?? []);
  });
}

/** The rule that says whether an event is a shift; a "no" wins over every "yes". */
export function decidingRule(
  event: CalendarEvent,
  rules: readonly ExtractionRule[],
): ExtractionRule | undefined {
  const deciding = matchingRules(event, rules).filter(({ effect }) => effect.isShift !== undefined);
  return deciding.find(({ effect }) => effect.isShift === false) ?? deciding[0];
}

/** What the matching rules say about an event's fields; for each field the narrowest one speaks. */
export function fieldEffectOf(event: CalendarEvent, rules: readonly ExtractionRule[]): FieldEffect {
  const merged: FieldEffect = {};
  for (const { effect } of matchingRules(event, rules).reverse()) {
    if (effect.type !== undefined) merged.type = effect.type;
    if (effect.hospitalId !== undefined) merged.hospitalId = effect.hospitalId;
    if (effect.assignmentId !== undefined) merged.assignmentId = effect.assignmentId;
  }
  return merged;
}
