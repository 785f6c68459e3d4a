import {
  appendQuarantinedRecords,
  type IssueOrigin,
  type PersistedStateIssue,
} from '../storage/quarantine';
import { stableJson } from '../values/stable-json';

/** Adds what of a backup or a file could not be read. It may come back with every sync. */
export function quarantineBackupIssues(
  quarantined: readonly PersistedStateIssue[],
  issues: readonly PersistedStateIssue[],
  origin: IssueOrigin = 'backup:',
): PersistedStateIssue[] {
  return appendQuarantinedRecords(quarantined, newIssues(quarantined, issues, origin));
}

/** What makes two issues the same, wherever in a list the value stood. */
function quarantineIssueKey({ key, value }: PersistedStateIssue): string {
  return stableJson([key, value]);
}

/** The issues that the quarantine doesn't hold yet, as it will hold them. */
export function newIssues(
  quarantined: readonly PersistedStateIssue[],
  issues: readonly PersistedStateIssue[],
  origin: IssueOrigin,
): PersistedStateIssue[] {
  const known = new Set(quarantined.map(quarantineIssueKey));
  return issues
    .map((issue) => ({ ...issue, key: origin + issue.key }))
    .filter((issue) => {
      const text = quarantineIssueKey(issue);
      const isNew = !known.has(text);
      known.add(text);
      return isNew;
    });
}
