/*
 * Maps each collection to a function that builds a comparable text from a record's own fields.
 * Callers get it from recordIdentity, and two records are the same when their texts are equal.
 * Undefined means that a record can't be matched.
 */
import { isSnapshotRecord, type SnapshotRecord } from '../storage/snapshot';

/** Tells by which text two records of a collection are the same record, if by any. */
export type RecordIdentity = (record: SnapshotRecord) => string | undefined;

export const idIdentity: RecordIdentity = ({ id }) => nonEmptyText(id);
export const payerIdentity: RecordIdentity = ({ payer }) => nonEmptyText(payer);

export const merchantRuleIdentity: RecordIdentity = (rule) => {
  const { merchantKey, hospitalId, assignmentId } = rule;
  if (typeof merchantKey !== 'string') return undefined;
  // The place of the hospital stays even when empty, so a hospital x gives "m|x" and an assignment
  // x alone gives "m||x".
  const key = `${merchantKey}|${typeof hospitalId === 'string' ? hospitalId : ''}`;
  return nonEmptyText(assignmentId) === undefined ? key : `${key}|${assignmentId}`;
};

export const extractionRuleIdentity: RecordIdentity = ({ match }) => {
  if (!isSnapshotRecord(match) || typeof match.kind !== 'string') return undefined;
  const value = nonEmptyText(match.value);
  return value === undefined ? undefined : `${match.kind}:${value}`;
};

const OTHER_IDENTITIES = new Map<string, RecordIdentity>([
  ['merchantRules', merchantRuleIdentity],
  ['merchantRuleCandidates', merchantRuleIdentity],
  ['payerProfiles', payerIdentity],
  ['extractionRules', extractionRuleIdentity],
]);

/**
 * Collections without an entry of their own go by id.
 */
export function recordIdentity(collection: string): RecordIdentity {
  return OTHER_IDENTITIES.get(collection) ?? idIdentity;
}

function nonEmptyText(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined;
}
