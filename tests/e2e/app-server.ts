import type { BrowserContext } from '@playwright/test';
import { SERVER_URL } from '../server-routes';
import { createStandInServer } from '../stand-in-server';

/** Lets the stand-in answer whatever the app asks of its server. Several phones can share one. */
export async function serveApp(context: BrowserContext, server = createStandInServer()) {
  await context.route(`${SERVER_URL}/**`, async (route) => {
    const request = route.request();
    const { ok, reply } = await server
      .fetch(request.url(), {
        method: request.method(),
        headers: request.headers(),
        body: request.postData() ?? undefined,
      })
      .then(
        async (answer) => ({ ok: true, reply: { answer, body: await answer.text() } }) as const,
        () => ({ ok: false, reply: undefined }) as const,
      );
    // A rejected fetch reaches the page as a lost connection, not as an error status.
    if (!ok) return route.abort('internetdisconnected');
    const { answer, body } = reply;
    return route.fulfill({
      status: answer.status,
      headers: Object.fromEntries(answer.headers),
      body,
    });
  });
  return server;
}
