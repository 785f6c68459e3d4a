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

/** The issues that the quarantine doesn't hold yet, as it will hold them. */
export function newIssues(
  quarantined: readonly PersistedStateIssue[],
  issues: readonly PersistedStateIssue[],
  origin: IssueOrigin,
): PersistedStateIssue[] {
  const textOf = ({ key, value }: PersistedStateIssue) => stableJson([key, value]);
  const known = new Set(quarantined.map(textOf));
  return issues
    .map((issue) => ({ ...issue, key: origin + issue.key }))
    .filter((issue) => {
      const text = textOf(issue);
      const isNew = !known.has(text);
      known.add(text);
      return isNew;
    });
}
