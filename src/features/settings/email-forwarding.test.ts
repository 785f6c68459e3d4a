/*
 * Tests that changes to the forwarding lists survive other phones, overlapping saves, refusals,
 * lost connections and a change of user. A change shows in the store at once, while its request
 * takes its turn behind earlier ones. The tests therefore check the store right after a call, and
 * wait for the server's calls or state before they check the outcome.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { LATER, NOW, startFresh, state } from '@/store/test-store';
import { useDialogSlot } from '@/ui/feedback/dialog';
import { createStandInServer } from '../../../tests/stand-in-server';
import { saveAiConsent } from './ai-consent';
import { editOf, readForwarding, saveForwarders, saveSenders } from './email-forwarding';

startFresh();

let server = createStandInServer();

beforeEach(() => {
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  useDialogSlot.setState({ dialog: null });
  state().setSession({ userId: 'u', email: '', provider: 'local', signedInAt: NOW });
});

const SENDERS = 'PUT /v1/me/trusted-senders';
/**
 * Makes the change of a field that was empty and now holds one sender. It says nothing of other
 * entries, so these stay.
 */
const add = (sender: string) => saveSenders(editOf([], [sender]));
const asked = (route: string) => vi.waitUntil(() => server.calls.includes(route));
const saved = (...senders: string[]) =>
  vi.waitFor(() => expect(server.state.me.trustedSenders).toEqual(senders));

test('a sender is added to what other phones have saved', async () => {
  server.state.me = { ...server.state.me, trustedSenders: ['hertz.com'] };
  add('uber.com');
  // Shown before any answer has come, so the sender from the other phone is still missing here.
  // The save reads the server's list first and then adds to it.
  expect(state().trustedSenders).toEqual(['uber.com']);
  await saved('hertz.com', 'uber.com');
  await vi.waitFor(() => expect(state().trustedSenders).toEqual(['hertz.com', 'uber.com']));
});

test('of changes that overlap, only the one that fails is taken back', async () => {
  // Holds the first save, so that the three changes after it queue up behind it.
  server.breakRoute(SENDERS, 'waits');
  add('uber.com');
  await asked(SENDERS);
  // The server takes no name without a dot.
  add('hertz');
  add('delta.com');
  saveSenders(editOf(['uber.com'], []));
  // The changes are applied in order to the empty list: uber.com is added, then hertz, then
  // delta.com, and uber.com is taken out again.
  expect(state().trustedSenders).toEqual(['hertz', 'delta.com']);
  server.mendRoutes();
  // After the refusal, hertz is dropped from the changes, so the next save sends uber.com and
  // delta.com without it, and the last one delta.com alone.
  await saved('delta.com');
  expect(state().trustedSenders).toEqual(['delta.com']);
  expect(useDialogSlot.getState().dialog).toMatchObject({
    title: 'Could not save',
    message: 'The server does not accept hertz.',
  });
});

test('who adds more than the server keeps is told so', async () => {
  const addresses = Array.from({ length: 11 }, (_, i) => `me${i}@gmail.com`);
  // Eleven entries are refused as a whole, with no single one named as invalid. The change is
  // taken back, and the list is empty again.
  saveForwarders(editOf([], addresses));
  await vi.waitFor(() =>
    expect(useDialogSlot.getState().dialog?.message).toBe(
      'The list is full. Remove an entry first.',
    ),
  );
  expect(state().forwardingAddresses).toEqual([]);
});

test('without having read the lists, nothing is saved', async () => {
  state().setTrustedSenders(['hertz.com']);
  server.breakRoute('GET /v1/me', 'drops');
  add('uber.com');
  await vi.waitFor(() => expect(state().trustedSenders).toEqual(['hertz.com']));
  // The save must stop at the failed reading. Sending a list built on the stored copy could wipe
  // out what another phone has added.
  expect(server.calls).not.toContain(SENDERS);
});

test('a reading leaves the consent alone that the user has given meanwhile', async () => {
  server.breakRoute('GET /v1/me', 'waits');
  const reading = readForwarding();
  await asked('GET /v1/me');
  saveAiConsent(true);
  // The consent doesn't wait for its turn behind the reading, so it is saved while that is still
  // held.
  await vi.waitUntil(() => server.state.me.aiConsent);
  // Makes the held answer say false. It is ignored, because the user has set the consent since the
  // reading began. The next reading starts after that, so its false does count.
  server.state.me = { ...server.state.me, aiConsent: false };
  server.mendRoutes();
  expect(await reading).toBeNull();
  expect(state().aiConsent).toBe(true);
  await readForwarding();
  expect(state().aiConsent).toBe(false);
});

const FORWARDERS = 'PUT /v1/me/forwarding-addresses';

test.each(['GET /v1/me', FORWARDERS])(
  'who leaves during %s takes the change along',
  async (step) => {
    server.breakRoute(step, 'waits');
    saveForwarders(editOf([], ['me@gmail.com']));
    await asked(step);
    // Another user signs in while the step is held, so the rest of the save is for nobody.
    state().setSession({ userId: 'other', email: '', provider: 'local', signedInAt: LATER });
    state().setForwardingAddresses({ forwardingAddresses: [], pendingForwardingAddresses: [] });
    server.mendRoutes();
    // Whatever is left to do comes before another reading.
    await readForwarding();
    // Left during the reading, the change is never sent. Left during the save, the request was
    // already out. Either way the store must end with what the new reading gave, not with the
    // earlier user's edit.
    expect(server.calls.includes(FORWARDERS)).toBe(step === FORWARDERS);
    expect(state().forwardingAddresses).toEqual(server.state.me.forwardingAddresses);
  },
);
