import { expect, test, vi } from 'vitest';
import { NETWORK_PAGE_MESSAGE } from '@/domain/server/network-failure';
import { createLocalSession } from '@/services/session/session';
import { NOW, startFresh, state } from '@/store/test-store';
import { useDialogSlot } from '@/ui/feedback/dialog';
import { refuse } from '../../../tests/server-routes';
import { ANY_ROUTE, createStandInServer, pageWith } from '../../../tests/stand-in-server';
import { runDeletion } from './run-deletion';

startFresh();

const CONNECTION = 'Check your connection and try again.';

// A string must match the whole message. The pattern allows a single full stop, at the very end,
// so a second paragraph with advice about the connection would fail the test.
test.each([
  ['the page of a guest Wi-Fi', pageWith(200), NETWORK_PAGE_MESSAGE],
  ['that the account is unknown', refuse(401, 'unauthorized'), /^Sign out and in again [^.]*\.$/],
  ['nothing', 'drops', `Network request failed.\n\n${CONNECTION}`],
] as const)(
  'where the answer is %s, the user reads only what helps',
  async (_name, answer, text) => {
    const server = createStandInServer();
    vi.stubGlobal('fetch', server.fetch);
    state().setSession(createLocalSession(NOW));
    state().setAccount({ userId: 'u', token: 't', inboxAddress: 'a@in.velno.example' });
    // Breaks each route before the deletion starts, so the case doesn't depend on which one is
    // called.
    server.breakRoute(ANY_ROUTE, answer);
    await runDeletion('email_drafts');
    const message = typeof text === 'string' ? text : expect.stringMatching(text);
    expect(useDialogSlot.getState().dialog).toMatchObject({
      title: 'Nothing was deleted',
      message,
    });
  },
);
