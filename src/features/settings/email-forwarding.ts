import type { MeResponse } from '@/domain/server/account-settings';
import { isNetworkFailure } from '@/domain/server/network-failure';
import { joinAnd } from '@/domain/text/phrases';
import { messageOf } from '@/domain/values/message-of';
import { createTurns } from '@/domain/values/turns';
import { reportHandled } from '@/services/error-reports/reporter';
import { api } from '@/services/server/api';
import { ApiError, remedyOf } from '@/services/server/api-error';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';
import { expectAiConsent } from './ai-consent';

// The server keeps whole lists, and so does each phone of the user: a list that was saved from an
// old copy would wipe out what was added elsewhere. So a save is a change, made to the newest list.

type Settings = Pick<
  MeResponse,
  'trustedSenders' | 'forwardingAddresses' | 'pendingForwardingAddresses' | 'intakeSummaryEmails'
>;

type Change = {
  apply: (settings: Settings) => Settings;
  /** Saves the part of the settings that it has changed, and gives what the server made of that. */
  send: (settings: Settings) => Promise<Partial<Settings>>;
};

/** The settings as the server has them, and the changes that already show but are not saved yet. */
type Work = { isWanted: () => boolean; settings: Settings; changes: Change[] };
let work: Work | null = null;

/** Whose settings were read since the app was started. What is stored may be years old. */
let readFor: string | undefined;

/** One request after the other: their answers then come in the order in which they were asked. */
export const inTurn = createTurns();

function begin(): Work {
  // After a sign-out, or when everything was deleted, earlier work is for nobody.
  if (!work?.isWanted()) {
    work = { isWanted: sessionTest(), settings: settingsOf(useStore.getState()), changes: [] };
  }
  return work;
}

function settingsOf(state: Settings): Settings {
  const { trustedSenders, forwardingAddresses, pendingForwardingAddresses } = state;
  const { intakeSummaryEmails } = state;
  return { trustedSenders, forwardingAddresses, pendingForwardingAddresses, intakeSummaryEmails };
}

function show(current: Work): void {
  if (!current.isWanted()) return;
  const shown = current.changes.reduce((settings, { apply }) => apply(settings), current.settings);
  const state = useStore.getState();
  state.setTrustedSenders(shown.trustedSenders);
  state.setForwardingAddresses(shown);
  state.setIntakeSummaryEmails(shown.intakeSummaryEmails);
  if (current.changes.length === 0 && work === current) work = null;
}

async function read(current: Work): Promise<void> {
  const takeAiConsent = expectAiConsent();
  const answer = await api.me();
  if (!current.isWanted()) return;
  current.settings = settingsOf(answer);
  readFor = useStore.getState().account?.token;
  takeAiConsent(answer.aiConsent);
}

export function reportForwarding(error: unknown, operation: string): void {
  reportHandled(error, { area: 'settings', level: 'warning', detail: { operation } });
}

/** Takes over what the server has, also from other phones. For who has the turn. */
export async function readInTurn(): Promise<void> {
  const current = begin();
  try {
    await read(current);
  } finally {
    show(current);
  }
}

const UNREACHABLE = 'Could not reach the Velno server.';

/** Gives the reason, in words for the user, where the server couldn't be asked. */
export async function readForwarding(operation = 'refreshForwarding'): Promise<string | null> {
  try {
    await inTurn(readInTurn);
    return null;
  } catch (error) {
    reportForwarding(error, operation);
    return remedyOf(error) ?? UNREACHABLE;
  }
}

async function save(operation: string, change: Change): Promise<void> {
  const current = begin();
  current.changes.push(change);
  show(current);
  await inTurn(async () => {
    if (!current.isWanted()) return;
    let failure: unknown;
    try {
      if (readFor === undefined || readFor !== useStore.getState().account?.token) {
        await read(current);
        // The list is the one user's, and must not become another's.
        if (!current.isWanted()) return;
      }
      const saved = await change.send(change.apply(current.settings));
      current.settings = { ...current.settings, ...saved };
    } catch (error) {
      reportForwarding(error, operation);
      failure = error;
    }
    current.changes = current.changes.filter((other) => other !== change);
    show(current);
    if (failure && current.isWanted()) showDialog('Could not save', failureText(failure));
  });
}

/** What the server says by itself is for programs, or a whole page of some proxy. */
export function failureText(error: unknown): string {
  const remedy = remedyOf(error);
  if (remedy) return remedy;
  if (isNetworkFailure(error)) return UNREACHABLE;
  if (!(error instanceof ApiError)) return messageOf(error);
  if (error.invalid?.length) return `The server does not accept ${joinAnd(error.invalid)}.`;
  if (error.code === 'validation_failed') return 'The list is full. Remove an entry first.';
  return 'The Velno server did not take the change. Try again in a few minutes.';
}

/** What the user has changed of a list, to be changed of another version of it. */
type Edit = (list: readonly string[]) => string[];

/** Of a field that showed the one list and now holds the other. */
export function editOf(shown: readonly string[], edited: readonly string[]): Edit {
  const added = edited.filter((entry) => !shown.includes(entry));
  const removed = shown.filter((entry) => !edited.includes(entry)).map(lowered);
  return (list) =>
    withAdded(
      list.filter((entry) => !removed.includes(lowered(entry))),
      added,
    );
}

const lowered = (entry: string) => entry.toLowerCase();

export function withAdded(list: readonly string[], added: readonly string[]): string[] {
  const known = new Set(list.map(lowered));
  return [...list, ...added.filter((entry) => !known.has(lowered(entry)))];
}

export function saveForwarders(edit: Edit): void {
  void save('saveForwarders', {
    apply(settings) {
      const forwardingAddresses = edit(settings.forwardingAddresses);
      const pendingForwardingAddresses = settings.pendingForwardingAddresses.filter((address) =>
        forwardingAddresses.includes(address),
      );
      return { ...settings, forwardingAddresses, pendingForwardingAddresses };
    },
    send: ({ forwardingAddresses }) => api.setForwardingAddresses(forwardingAddresses),
  });
}

export function saveSenders(edit: Edit): void {
  void save('saveTrustedSenders', {
    apply: (settings) => ({ ...settings, trustedSenders: edit(settings.trustedSenders) }),
    send: ({ trustedSenders }) => api.setTrustedSenders(trustedSenders),
  });
}

export function saveSummaryEmails(enabled: boolean): void {
  void save('saveSummaryEmails', {
    apply: (settings) => ({ ...settings, intakeSummaryEmails: enabled }),
    send: () => api.setIntakeSummaryEmails(enabled),
  });
}
