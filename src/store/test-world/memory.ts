import { SYNC_CONFLICT_MARK } from '@/domain/merging/conflict-copies';
import { recordEditTime } from '@/domain/merging/edit-times';
import { mergeShifts, payerIdentity } from '@/domain/merging/merge-rules';
import { ITSELF, partEditedAt } from '@/domain/merging/record-parts';
import { contentText } from '@/domain/merging/same-content';
import { latestEditTime } from '@/domain/merging/setting-stamps';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import type { StoreState } from '../state';

/** What a thing says. Gone things say nothing. */
type Content = {
  readonly text: string;
  /** When it was last saved; nothing for what the app made, as from a statement or a calendar. */
  readonly savedAt?: string;
  /** When the app made it, if the user has not changed it since. */
  readonly madeAtMs?: number;
  /** What a receipt gives to shifts, a deposit to invoices, and a shift to its assignment. */
  readonly shares?: ReadonlyMap<string, number>;
  /** When it was given to shifts, maybe to the same ones as before. */
  readonly sharedAtMs?: number;
  /** What it is a part of, as a payment of an invoice. It comes and goes with that. */
  readonly owner?: string;
  /** Covers all of a timesheet. */
  readonly signature?: string;
};

/** Who was last to say something has its way; of two at one moment, either. */
type Said = {
  readonly atMs: number;
  /** What was signed or reopened later comes first, whatever was typed elsewhere since. */
  readonly signedMs: number;
  readonly contents: readonly (Content | undefined)[];
};

/** Everything that the user says is later. */
const APP_MADE_MS = 1_000_000;

/** Edits that follow an edit of a phone whose clock is ahead are only so far apart. */
const MOMENT_MS = 30;

/**
 * What the user knows on one phone: of everything, what was said about it last, on whichever phone.
 * It knows no records of the app's own making and nothing of merges.
 */
export class Memory {
  private readonly said = new Map<string, Said>();
  /** What was deleted once, by name, though another phone may have brought it back. */
  private readonly deleted = new Set<string>();

  /** Remembers what the user has changed. */
  notice(before: StoreState, after: StoreState, nowMs: number): void {
    this.follow(before);
    const [was, is] = [thingsIn(before), thingsIn(after)];
    // What was given to a shift comes back with it, and isn't given anew.
    const earlier = new Set(receiversIn(before));
    const hasReturned = (name: string) => !earlier.has(name) && this.deleted.has(name);
    const standing = new Set(receiversIn(after).filter((name) => !hasReturned(name)));
    const isSaid = (name: string) => {
      const [old, now] = [was.get(name), is.get(name)];
      // Whoever saves a record again says nothing of the parts that stay as they were.
      const isSavedAnew = !isPart(name) && old?.savedAt !== now?.savedAt;
      const isSharedAnew = now?.sharedAtMs === nowMs || hasOtherShares(old, now);
      const isNews = !isAlike(old, now, standing) || isSavedAnew || isSharedAnew;
      return isNews && !this.isMoved(name, was, is);
    };
    // A draft goes with its assignment, and comes back with it where that is edited elsewhere.
    const goesAlong = (name: string) => {
      const assignments = was.get(`${name}${PART}place`)?.shares?.keys() ?? [];
      return !is.has(name) && [...assignments].some((owner) => !is.has(owner));
    };
    const said = new Set<string>();
    for (const changed of [...was.keys(), ...is.keys()]) {
      if (!isSaid(changed)) continue;
      // To change a part of something says that it is to stay, but not what an assignment does to its
      // shifts.
      const ownerOf = (name: string) => {
        const { owner } = is.get(name) ?? was.get(name) ?? {};
        return owner?.startsWith('shifts ') && !isSaid(owner) ? undefined : owner;
      };
      for (let name: string | undefined = changed; name; name = ownerOf(name)) said.add(name);
    }
    const times = [...said].map((name) => {
      const content = is.get(name);
      const last = this.lastOf(name, isPart(name) ? content?.owner : undefined);
      // What the app does on its own comes before whatever the user says.
      const isMade = content && content.savedAt === undefined && last < APP_MADE_MS;
      const madeAtMs = isSetting(name) ? latestEditTime(before) : (was.get(name)?.madeAtMs ?? 0);
      return isMade ? last + 2 * MOMENT_MS : Math.max(nowMs, last + 1, madeAtMs + 1);
    });
    [...said].forEach((name, i) => {
      const content = is.get(name);
      const atMs = times[i]!;
      const isSigned = was.get(name)?.signature !== content?.signature;
      const signedMs = isSigned ? atMs : (this.said.get(name)?.signedMs ?? 0);
      const contents = goesAlong(name) ? [content, was.get(name)] : [content];
      this.said.set(name, { atMs, signedMs, contents });
    });
    for (const name of was.keys()) if (!is.has(name)) this.deleted.add(name);
    // Once a receipt is shared out, each share tells where its money is.
    for (const { receiptId } of after.allocations) this.deleted.add(claimOf(receiptId));
  }

  /**
   * An edit is later than what it changes and whatever was said of the same record, and that of a
   * setting later than those of all others.
   */
  private lastOf(name: string, owner?: string): number {
    const times = [...this.said].flatMap(([other, { atMs }]) =>
      other === name || other === owner || (isSetting(name) && isSetting(other)) ? atMs : [],
    );
    return Math.max(0, ...times);
  }

  /** An invoice comes and goes with its assignment, which says nothing about it. */
  private isMoved(
    name: string,
    was: ReadonlyMap<string, Content>,
    is: ReadonlyMap<string, Content>,
  ): boolean {
    const { owner } = was.get(name) ?? is.get(name) ?? {};
    if (owner === undefined) return false;
    return is.has(name) ? !was.has(owner) && this.said.has(name) : !is.has(owner);
  }

  copy(): Memory {
    const copy = new Memory();
    copy.hear(this);
    return copy;
  }

  /** Learns what was known on another phone. */
  hear(other: Memory): void {
    for (const [name, said] of other.said) {
      const own = this.said.get(name);
      this.said.set(name, own ? lastOf(own, said) : said);
    }
    other.deleted.forEach((name) => this.deleted.add(name));
  }

  /** Takes what was said of a shift for said of the one that it is known to be by now. */
  private follow({ shifts }: StoreState): void {
    const ids = new Map(
      shifts.flatMap(({ id, otherIds = [] }) =>
        otherIds.map((other) => [`shifts ${other}`, `shifts ${id}`]),
      ),
    );
    for (const { id } of shifts) ids.delete(`shifts ${id}`);
    if (ids.size === 0) return;
    const renamed = (name: string) => {
      const [record = name, ...parts] = name.split(PART);
      return [ids.get(record) ?? record, ...parts].join(PART);
    };
    const known = [...this.said];
    this.said.clear();
    for (const [name, { contents, ...times }] of known) {
      const said = { ...times, contents: contents.map((each) => each && withNames(each, renamed)) };
      const other = this.said.get(renamed(name));
      this.said.set(renamed(name), other ? lastOf(other, said) : said);
    }
  }

  /**
   * Where the app doesn't hold what was said last. Of what was deleted months ago, hardly more is
   * known than that.
   */
  faultsOf(state: StoreState, isMonthsLater: boolean): string[] {
    this.follow(state);
    const things = thingsIn(state);
    // What was given to a shift or an invoice before its deletion isn't given again if it returns.
    // An invoice also goes with its assignment, whether or not the phone that deletes it knew of it.
    const hasReturned = (name: string): boolean => {
      const owner = things.get(name)?.owner;
      return this.deleted.has(name) || (owner !== undefined && hasReturned(owner));
    };
    const standing = new Set(receiversIn(state).filter((name) => !hasReturned(name)));
    return [...this.said].flatMap(([name, { contents }]) => {
      // Whether a copy of a conflict stays depends on what it was copied from.
      if (name.includes(SYNC_CONFLICT_MARK)) return [];
      // A hospital that went because it was entered twice is back once another phone has work there.
      if (name.startsWith('hospitals ') && contents.includes(undefined)) return [];
      const owner = contents[0]?.owner;
      if (owner !== undefined) {
        // What was deleted on one phone and edited on another comes back as the other one has it.
        const isUnknown = isPart(name)
          ? this.deleted.has(name) || hasReturned(owner)
          : isMonthsLater && hasReturned(owner);
        if (isUnknown || !things.has(owner)) return [];
      }
      // A deposit that two phones match pays but one invoice.
      if (contents.some((expected) => expected?.text === contentText(BY_DEPOSIT))) return [];
      const is = things.get(name);
      // Of a receipt that was split twice at one moment, all shares stay that fit into it.
      const compared = contents.length > 1 ? new Set<string>() : standing;
      if (contents.some((expected) => isAlike(expected, is, compared))) return [];
      return [`${name} is ${textOf(is)} instead of ${contents.map(textOf).join(' or ')}`];
    });
  }
}

/** Whether a receipt was given to the same shifts once more, or by an "Undo". */
function hasOtherShares(old: Content | undefined, now: Content | undefined): boolean {
  const [before, after] = [old, now].map((content) => [...(content?.shares ?? [])].sort());
  const isAsBefore = isSame(before, after);
  return isAsBefore && old?.sharedAtMs !== now?.sharedAtMs;
}

function withNames(content: Content, renamed: (name: string) => string): Content {
  const { owner, shares } = content;
  const moved = new Map<string, number>();
  for (const [name, cents] of shares ?? []) {
    moved.set(renamed(name), (moved.get(renamed(name)) ?? 0) + cents);
  }
  return { ...content, ...(owner && { owner: renamed(owner) }), ...(shares && { shares: moved }) };
}

function lastOf(own: Said, other: Said): Said {
  if (own === other) return own;
  const isGone = [own, other].some(({ contents }) => contents.includes(undefined));
  const signed = isGone ? 0 : own.signedMs - other.signedMs;
  if (Math.abs(signed) > MOMENT_MS) return signed > 0 ? own : other;
  const [first, last] = own.atMs <= other.atMs ? [own, other] : [other, own];
  if (last.atMs > first.atMs + MOMENT_MS) return last;
  return { ...last, contents: [...new Set([...first.contents, ...last.contents])] };
}

/** Whether a thing is one of the parts of a record, named after it. */
function isPart(name: string): boolean {
  return name.includes(PART);
}

const PART = ' / ';

const claimOf = (receiptId: Id) => `receipts ${receiptId}${PART}claim`;

function textOf(content: Content | undefined): string {
  if (!content) return 'gone';
  const shares = [...(content.shares ?? [])].map(([id, cents]) => `${id}: ${cents}`);
  return [content.text, ...shares].join(' ');
}

/** What is given to shifts that are gone doesn't count. */
function isAlike(
  first: Content | undefined,
  second: Content | undefined,
  standing: ReadonlySet<string>,
): boolean {
  if (!first || !second) return first === second;
  const sharesOf = ({ shares }: Content) =>
    [...(shares ?? [])]
      .filter(([name]) => standing.has(name))
      .sort()
      .join();
  return first.text === second.text && sharesOf(first) === sharesOf(second);
}

/** What the app itself keeps in step, by collection; an edit of the record says nothing of it. */
const KEPT_IN_STEP = {
  hospitals: [],
  assignments: ['invoices', 'removedInvoiceIds', 'status', 'statusSetAt', 'pay', 'rules'],
  receipts: [
    'amountCents',
    'taxCents',
    'currency',
    'classification',
    'history',
    'collapsedHistory',
    'original',
    'rawText',
    'reimbursement',
    'submittedOn',
    'submittedVia',
    'dismissedAt',
  ],
  credentials: [],
  cmeActivities: [],
  offers: ['assignmentId', 'status'],
  trips: [],
  timeOff: [],
  timesheets: [],
  transactions: ['receiptId'],
  deposits: ['applications'],
  drafts: ['rawText'],
} as const;

/** Those of which each part is as it was last said, and not all of a record as it was saved last. */
const WITH_PARTS = ['assignments', 'receipts', 'offers', 'transactions', 'deposits'];

const TIMES = [
  'createdAt',
  'updatedAt',
  'userEditedAt',
  'partsEditedAt',
  'importedAt',
  'matchedAt',
  'savedAt',
];

const BY_DEPOSIT = { paid: 'by a deposit' };

/** Everything that the user may have entered, by name. */
function thingsIn(state: StoreState): Map<string, Content> {
  const things = new Map<string, Content>();
  const add = (
    name: string,
    value: object,
    { left = [], ...more }: Partial<Content> & { left?: readonly string[] } = {},
  ) => {
    const others = new Set([...TIMES, ...left]);
    const said = Object.entries(value).filter(([field]) => !others.has(field));
    things.set(name, { text: contentText(Object.fromEntries(said)), ...more });
  };
  /** A record that stands for itself, with the parts that are said apart from each other. */
  const addParts = (owner: string, more: Partial<Content>, parts: Record<string, object>) => {
    add(owner, {}, more);
    const { owner: _above, ...times } = more;
    for (const [part, value] of Object.entries(parts)) {
      add(owner + PART + part, value, { ...times, owner });
    }
  };
  for (const [collection, left] of Object.entries(KEPT_IN_STEP)) {
    const records = state[collection as keyof typeof KEPT_IN_STEP];
    for (const record of records) {
      const name = `${collection} ${record.id}`;
      const times = timesOf(record, collection);
      if (WITH_PARTS.includes(collection)) {
        // Whoever makes an assignment says that it is to stand, also where it was deleted elsewhere.
        addParts(name, collection === 'assignments' ? { savedAt: record.userEditedAt } : times, {});
        add(`${name}${PART}rest`, record, { left, ...times, owner: name });
        continue;
      }
      const signature = 'signOff' in record ? record.signOff?.signedAt : undefined;
      const said = 'lines' in record ? { ...record, lines: withoutIds(record.lines) } : record;
      add(name, said, { left, ...times, signature });
    }
  }
  for (const { applications = [], id, userEditedAt: savedAt } of state.deposits) {
    const shares = new Map<string, number>(
      applications.map(({ amountCents, invoiceId }) => [`invoices ${invoiceId}`, amountCents]),
    );
    const owner = `deposits ${id}`;
    add(`${owner}${PART}match`, {}, { savedAt, shares, owner });
  }
  for (const { id, receiptId, userEditedAt: savedAt } of state.transactions) {
    const owner = `transactions ${id}`;
    add(`${owner}${PART}match`, { receiptId }, { savedAt, owner });
  }
  for (const receipt of state.receipts) {
    const { amountCents: total, currency, dismissedAt, id, taxCents } = receipt;
    const shares = new Map<string, number>();
    let sharedAtMs = 0;
    for (const { createdAt, receiptId, shiftId } of state.allocations) {
      if (receiptId !== id) continue;
      sharedAtMs = Math.max(sharedAtMs, Date.parse(createdAt));
      // How much each gives depends on the amount, which may be corrected elsewhere.
      shares.set(`shifts ${shiftId}`, (shares.get(`shifts ${shiftId}`) ?? 0) + 1);
    }
    const owner = `receipts ${id}`;
    const savedAt = receipt.userEditedAt;
    add(`${owner}${PART}place`, { dismissedAt }, { savedAt, shares, sharedAtMs, owner });
    add(`${owner}${PART}amount`, { total, taxCents, currency }, { savedAt, owner });
    add(claimOf(id), { is: receipt.reimbursement }, { savedAt, owner });
  }
  for (const shift of state.shifts) {
    const { assignmentId, deletedAt, id, notes, source, userEditedFields = [] } = shift;
    if (deletedAt !== undefined) continue;
    // What stands in a calendar is the calendar's to say, but for the end if the user corrects it.
    const isOwn = source === 'manual' || userEditedFields.includes('end');
    const own = isOwn && { end: shift.end };
    const owner = `shifts ${id}`;
    const times = timesOf(shift, 'shifts');
    const userEditedAt = partEditedAt(shift, ITSELF, mergeShifts);
    add(owner, {}, timesOf({ ...shift, userEditedAt }, 'shifts'));
    add(`${owner}${PART}rest`, { ...own }, { ...times, owner });
    add(`${owner}${PART}notes`, { notes }, { ...times, owner });
    const shares = new Map(assignmentId ? [[`assignments ${assignmentId}`, 1]] : []);
    add(`${owner}${PART}place`, {}, { ...times, shares, owner });
  }
  for (const assignment of state.assignments) {
    const { id: assignmentId, invoices = [], pay, rules, status, statusSetAt } = assignment;
    const owner = `assignments ${assignmentId}`;
    const times = timesOf(assignment, 'assignments');
    add(`${owner}${PART}pay`, { pay }, { ...times, owner });
    add(`${owner}${PART}terms`, { rules }, { ...times, owner });
    add(`statuses ${assignmentId}`, { status }, { savedAt: statusSetAt, owner });
    for (const invoice of invoices) {
      const { paidCents: _full, lines: _sent, paidOn, reference, savedAt, ...rest } = invoice;
      const name = `invoices ${invoice.id}`;
      const [billedShifts, addedTo] = [invoice.billedShifts, invoice.addedTo].map(withoutIds);
      const told = { ...rest, billedShifts, addedTo };
      const isOfDeposit = state.deposits.some(({ date }) => date === paidOn);
      const payment = isOfDeposit ? BY_DEPOSIT : { paidOn };
      // Whoever makes an invoice says that it is to stand, but nothing of what it is on another phone.
      addParts(name, { savedAt, owner }, {});
      const times = timesOf({ ...invoice, userEditedAt: savedAt }, 'invoices');
      add(`${name}${PART}rest`, told, { ...times, owner: name });
      add(`${name}${PART}number`, { reference }, { ...times, owner: name });
      add(`${name}${PART}payment`, payment, { ...times, owner: name });
    }
  }
  for (const rule of state.merchantRules) {
    add(`merchantRules ${rule.merchantKey}`, rule, { savedAt: rule.updatedAt });
  }
  for (const profile of state.payerProfiles) {
    const savedAt = profile.userEditedAt;
    add(`payerProfiles ${payerIdentity(profile)}`, profile, {
      left: ['nextInvoiceNumber'],
      savedAt,
    });
  }
  const savedAt = '';
  const { adjustments = {}, mealMethodByYear = {}, usdRatesByYear = {} } = state.taxOptions;
  for (const [year, rates] of Object.entries(usdRatesByYear)) {
    for (const [code, rate] of Object.entries(rates)) {
      add(`taxOptions ${year} ${code}`, { rate }, { savedAt });
    }
  }
  for (const [year, own] of Object.entries(adjustments)) {
    for (const [field, value] of Object.entries(own)) {
      if (value !== undefined) add(`taxOptions ${year} ${field}`, { value }, { savedAt });
    }
  }
  for (const [year, of] of Object.entries(mealMethodByYear)) {
    add(`taxOptions ${year} meals`, { of }, { savedAt });
  }
  for (const [field, value] of Object.entries(state.billingIdentity ?? {})) {
    if (field !== 'setAt') add(`billingIdentity ${field}`, { value }, { savedAt });
  }
  add('reminderTemplate', state.reminderTemplate, { savedAt });
  add('availabilityProfile', { of: state.availabilityProfile.specialty }, { savedAt });
  const { answers, evidence } = state.taxHomeRecord;
  for (const [question, answer] of Object.entries(answers)) {
    if (answer) add(`taxHomeRecord ${question}`, { answer }, { savedAt });
  }
  for (const [kind, { attachments, onFile }] of Object.entries(evidence)) {
    if (onFile) add(`taxHomeRecord ${kind}`, { onFile }, { savedAt });
    for (const { id } of attachments) add(`documents ${id}`, { id }, { savedAt });
  }
  return things;
}

/** Work is told by its times: each phone may know a shift by an id of its own. */
function withoutIds(
  work: readonly { readonly id: Id; readonly shiftId?: Id }[] | undefined,
): object[] | undefined {
  return work?.map(({ id: _id, shiftId: _shiftId, ...told }) => told);
}

/**
 * What two phones may each make of the same entries, or of an offer. What it says counts as made by the
 * app until the user corrects it.
 */
const MADE_ALIKE = ['hospitals', 'assignments', 'invoices', 'shifts'];

function timesOf(
  record: { readonly createdAt?: string; readonly userEditedAt?: string },
  collection: string,
): Partial<Content> {
  const { createdAt, userEditedAt } = record;
  const isMade = userEditedAt === createdAt && MADE_ALIKE.includes(collection);
  return isMade || userEditedAt === undefined
    ? { madeAtMs: recordEditTime(record) }
    : { savedAt: userEditedAt };
}

const SETTINGS = [
  'availabilityProfile',
  'billingIdentity',
  'reminderTemplate',
  'taxHomeRecord',
  'taxOptions',
];

/** An edit of a setting is later than that of any other setting. */
function isSetting(name: string): boolean {
  const [setting = ''] = name.split(' ');
  return SETTINGS.includes(setting);
}

/** What may be given money, by name. */
function receiversIn({ assignments, shifts }: StoreState): string[] {
  const invoices = assignments.flatMap(({ invoices: own = [] }) => own);
  return [
    ...shifts.flatMap(({ deletedAt, id }) => (deletedAt === undefined ? `shifts ${id}` : [])),
    ...invoices.map(({ id }) => `invoices ${id}`),
    ...assignments.map(({ id }) => `assignments ${id}`),
  ];
}
