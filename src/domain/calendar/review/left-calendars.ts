import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import type { CalendarConnection } from '../../records/calendar-connection';
import type { SnapshotCalendar } from '../../records/calendar-mirror';
import type { CandidateShift, CandidateStatus } from '../../records/candidate-shift';
import type { Id } from '../../values/id';
import { mirrorKeyOf } from '../calendar-mirror';
import { sourceConnectionsOf } from '../connection/source-connections';

/** What calendars brought for the user to decide about. */
export type Findings = {
  candidates: CandidateShift[];
  assignmentSuggestions: AssignmentSuggestion[];
};

/** Tells the calendars that were read before a change of the connection, and are no longer. */
export function leftCalendars(
  before: CalendarConnection,
  after: CalendarConnection,
): ReadonlySet<string> {
  const left = selectedKeys(before);
  for (const key of selectedKeys(after)) left.delete(key);
  return left;
}

function selectedKeys(connection: CalendarConnection): Set<string> {
  return new Set(
    sourceConnectionsOf(connection).flatMap(({ calendars, provider }) =>
      calendars
        .filter(({ selected }) => selected)
        .map(({ id }) => mirrorKeyOf({ provider, calendarId: id })),
    ),
  );
}

/** The ids of what waits for review of some calendars. */
export function waitingFindings(
  { assignmentSuggestions, candidates }: Findings,
  isMeant: (calendar: SnapshotCalendar) => boolean,
): ReadonlySet<Id> {
  const waiting = [...candidates, ...assignmentSuggestions].filter(
    ({ event, status }) => status === 'pending' && isMeant(event),
  );
  return new Set(waiting.map(({ id }) => id));
}

/** Takes findings out of review. A sync that comes upon their events brings them back. */
export function withdrawFindings(findings: Findings, ids: ReadonlySet<Id>): Findings {
  return withStatus(findings, ids, 'pending', 'removed');
}

export function returnFindings(findings: Findings, ids: ReadonlySet<Id>): Findings {
  return withStatus(findings, ids, 'removed', 'pending');
}

function withStatus(
  { assignmentSuggestions, candidates }: Findings,
  ids: ReadonlySet<Id>,
  from: CandidateStatus,
  to: CandidateStatus,
): Findings {
  const change = <Finding extends { id: Id; status: CandidateStatus }>(finding: Finding): Finding =>
    finding.status === from && ids.has(finding.id) ? { ...finding, status: to } : finding;
  return {
    candidates: candidates.map(change),
    assignmentSuggestions: assignmentSuggestions.map(change),
  };
}
