import { payerKey } from '../billing/payers';
import { calendarKindOf } from '../calendar/providers/calendar-kinds';
import type { Assignment } from '../records/assignment';
import type { CardTransaction } from '../records/card-transaction';
import type { Credential } from '../records/credential';
import type { Deposit } from '../records/deposit';
import type { StoredDraft } from '../records/draft';
import type { Hospital } from '../records/hospital';
import type { Offer } from '../records/offer';
import type { PayerBillingProfile } from '../records/payer-profile';
import type { Receipt } from '../records/receipt';
import { ShiftEditableFieldSchema, type Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { isDeleted, isSnapshotRecord, objectOf, type SnapshotRecord } from '../values/snapshot';
import { timeOf } from './edit-times';
import {
  joinedAssignments,
  joinedCandidates,
  joinedDeposits,
  joinedDrafts,
  joinedHospitals,
  joinedOffers,
  joinedReceipts,
  joinedShifts,
} from './joined-records';
import type { MergeRule, RecordIdentity } from './merge-rule';
import { AMOUNT, ITSELF, KEPT, MATCH, NAME, NOTES, PAY, PLACE, REST, TERMS } from './record-parts';

const STATUS = 'status';
const SIGNATURE = 'signature';

const idIdentity: RecordIdentity = ({ id }) => nonEmptyText(id);

/** Two profiles of a payer would count its invoices apart, and give out one number twice. */
export const payerIdentity: RecordIdentity = ({ payer }) =>
  typeof payer === 'string' ? nonEmptyText(payerKey(payer)) : undefined;

/** A phone only numbers its events: the number says nothing on another one. */
export const candidateIdentity: RecordIdentity = ({ id, event }) => {
  const { externalId, provider } = objectOf(event);
  const isNamed = typeof externalId === 'string' && typeof provider === 'string';
  const isNumbered = calendarKindOf(provider)?.hasLocalIds === true;
  return isNamed && !isNumbered ? `${provider}:${externalId}` : nonEmptyText(id);
};

export const merchantRuleIdentity: RecordIdentity = (rule) => {
  const { merchantKey, hospitalId, assignmentId } = rule;
  if (typeof merchantKey !== 'string') return undefined;
  const key = `${merchantKey}|${typeof hospitalId === 'string' ? hospitalId : ''}`;
  return nonEmptyText(assignmentId) === undefined ? key : `${key}|${assignmentId}`;
};

export const extractionRuleIdentity: RecordIdentity = ({ match }) => {
  if (!isSnapshotRecord(match) || typeof match.kind !== 'string') return undefined;
  const value = nonEmptyText(match.value);
  return value === undefined ? undefined : `${match.kind}:${value}`;
};

export const bothStay: MergeRule<never> = { identity: idIdentity, keepBothOnTie: true };
export const oneStays: MergeRule<never> = { identity: idIdentity, keepBothOnTie: false };

export const mergeHospitals: MergeRule<keyof Hospital> = {
  ...bothStay,
  priority: changedSinceMade,
  combine: joinedHospitals,
  parts: {
    fields: {
      [NAME]: ['name'],
      [PAY]: ['pay'],
      [TERMS]: ['agency', 'rules', 'submissionMethod'],
    },
  },
};

export const mergeAssignments: MergeRule<keyof Assignment> = {
  ...bothStay,
  derived: ['status', 'statusSetAt'],
  combine: joinedAssignments,
  joined: ['invoices', 'removedInvoiceIds'],
  parts: {
    fields: {
      [STATUS]: ['status', 'statusSetAt'],
      [PAY]: ['pay'],
      [NOTES]: ['notes'],
      [TERMS]: ['rules', 'perDiem', 'spendingCaps', 'awayFromTaxHome'],
    },
    times: { [STATUS]: 'statusSetAt' },
    untouchedWhenMade: true,
  },
};

export const mergeOffers: MergeRule<keyof Offer> = {
  ...bothStay,
  derived: ['status', 'assignmentId'],
  combine: joinedOffers,
  parts: { fields: { answer: ['status', 'assignmentId'] } },
};

// Saving an assignment takes its shifts to its hospital, and new reimbursement rules file receipts
// anew. Neither is an edit of the shift or the receipt.
export const mergeShifts: MergeRule<keyof Shift> = {
  identity: idIdentity,
  // A copy would follow the same event, and the work would count twice.
  keepBothOnTie: ({ source }) => source === 'manual',
  // A typed shift that goes on as an event says nothing else than before.
  derived: ['hospitalId', 'origin', 'sourceDates'],
  // Where it is the hospital's name, it follows that. A copy would be billed, too.
  minor: ['title'],
  priority: (shift) => Math.min(touchedByUser(shift), changedSinceMade(shift)),
  combine: joinedShifts,
  joined: ['calendarId', 'confirmedAt', 'externalId', 'otherIds', 'source', 'sourceLinks'],
  copied: { source: 'manual' },
  parts: {
    fields: {
      [PLACE]: ['assignmentId', 'hospitalId'],
      // Whether it is on call, which is paid at another rate.
      [PAY]: ['type'],
      [NOTES]: ['notes'],
      [KEPT]: ['keptAt'],
      [ITSELF]: [],
    },
    told: {
      in: 'userEditedFields',
      orderOf: (field) => ShiftEditableFieldSchema.options.findIndex((name) => name === field),
    },
    outliveDeletion: true,
  },
};

export const mergeReceipts: MergeRule<keyof Receipt> = {
  ...bothStay,
  derived: [
    'classification',
    'history',
    'collapsedHistory',
    'original',
    // A merge finds these anew from the shares.
    'reimbursement',
    'submittedOn',
    'submittedVia',
  ],
  combine: joinedReceipts,
  joined: ['rawText'],
  parts: {
    fields: {
      [AMOUNT]: ['amountCents', 'taxCents', 'currency'],
      claim: ['reimbursement', 'submittedOn', 'submittedVia'],
      // With its shares, which stand in a list of their own.
      [PLACE]: ['dismissedAt'],
      // It goes with its photo, where a backup has not left it out.
      [REST]: ['rawText'],
    },
    told: { in: 'history', orderOf: (edit) => timeOf(objectOf(edit).at) },
    untouchedWhenMade: true,
  },
};

/** A note takes no renewal back, which would seem to run out again. */
export const mergeCredentials: MergeRule<keyof Credential> = {
  ...bothStay,
  parts: {
    fields: {
      validity: ['issuedOn', 'expiresOn'],
      photo: ['attachment'],
      [NOTES]: ['notes'],
    },
  },
};

/** A signature covers all of a timesheet. */
export const mergeTimesheets: MergeRule<keyof Timesheet> = {
  ...bothStay,
  parts: { fields: { [SIGNATURE]: ['signOff'] }, covering: SIGNATURE },
};

/**
 * What a line was matched with stays, whatever else is said of it elsewhere: its invoice would be
 * paid by nothing, and a deposit could count again.
 */
export const mergeStatementLines: MergeRule<keyof CardTransaction | keyof Deposit> = {
  ...oneStays,
  priority: touchedByUser,
  parts: {
    fields: { [MATCH]: ['matchedAt', 'applications', 'receiptId'] },
    editedIn: 'userEditedAt',
  },
};

export const mergeDeposits: typeof mergeStatementLines = {
  ...mergeStatementLines,
  combine: joinedDeposits,
};

/** A photo that one phone has read needs no reading on another. */
export const mergeDrafts: MergeRule<keyof StoredDraft> = {
  ...oneStays,
  priority: (draft) => (touchedByUser(draft) === 1 ? 2 : Number(draft.pendingOcr !== true)),
  combine: joinedDrafts,
  joined: ['rawText'],
};

export const mergeCandidates: MergeRule<never> = {
  identity: candidateIdentity,
  keepBothOnTie: false,
  priority: (candidate) =>
    touchedByUser(candidate) === 1 ? 2 : Number(isDecidedCandidate(candidate)),
  combine: joinedCandidates,
  // Some feeds give all their events new ids each time they are read, and a candidate goes by that.
  mostTombstones: 5_000,
};

export const mergePayerProfiles: MergeRule<keyof PayerBillingProfile> = {
  ...oneStays,
  identity: payerIdentity,
  combine: withHigherInvoiceNumber,
  joined: ['nextInvoiceNumber'],
};

export const mergeMerchantRules: MergeRule<never> = { ...oneStays, identity: merchantRuleIdentity };
export const mergeExtractionRules: MergeRule<never> = {
  ...oneStays,
  identity: extractionRuleIdentity,
};

/** Whether nobody needs to be asked about the event any more. */
export function isDecidedCandidate({ ignoredBy, status }: SnapshotRecord): boolean {
  return status === 'accepted' || (status === 'ignored' && ignoredBy !== 'detection');
}

/** Every phone may take over the same events and statements, which is no edit of what is there. */
function touchedByUser({ deletedAt, ignoredAt, userEditedAt }: SnapshotRecord): number {
  return Number([deletedAt, ignoredAt, userEditedAt].some((time) => typeof time === 'string'));
}

/**
 * Two phones that accept one offer make the same records of it. What was corrected on one of them
 * goes before what the other has only made, however late.
 */
export function changedSinceMade(record: SnapshotRecord): number {
  const { createdAt, userEditedAt } = record;
  return Number(isDeleted(record) || userEditedAt === undefined || userEditedAt !== createdAt);
}

/**
 * An invoice number must never be given out twice. Numbering an invoice is no edit of the payer, so
 * the version edited last may well have the older counter.
 */
export function withHigherInvoiceNumber(
  staying: SnapshotRecord,
  other: SnapshotRecord,
): SnapshotRecord {
  const next = invoiceNumber(other);
  return invoiceNumber(staying) >= next ? staying : { ...staying, nextInvoiceNumber: next };
}

function invoiceNumber({ nextInvoiceNumber }: SnapshotRecord): number {
  return typeof nextInvoiceNumber === 'number' && Number.isInteger(nextInvoiceNumber)
    ? nextInvoiceNumber
    : 1;
}

function nonEmptyText(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined;
}
