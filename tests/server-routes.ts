/*
 * Plays the app's server in memory. `findRoute` finds the entry of `ROUTES` for a method and path,
 * and its `answer` takes the call, with the state in it, and gives a status and a body. `route`
 * parses the body first, and `vaultRoute` also looks up the vault of the token. What lasts is kept
 * in the object from `emptyState`, so each such object is a server of its own. A body that doesn't
 * fit its schema throws instead of giving an `Answer`, which the caller has to expect.
 */
import { z } from 'zod';
import type { PublicAvailabilityProfile } from '@/domain/availability/public-profile';
import { FEEDBACK_MESSAGE_MAX_LENGTH, FeedbackRequestSchema } from '@/domain/feedback';
import {
  AiConsentRequestSchema,
  ForwardingAddressesRequestSchema,
  IntakeSummaryEmailsRequestSchema,
  ResendForwardingRequestSchema,
  TrustedSendersRequestSchema,
  type MeResponse,
} from '@/domain/server/account-settings';
import {
  BACKUP_VERSIONS_KEPT,
  BackupBlobUploadRequestSchema,
  BackupUploadRequestSchema,
  VAULT_RETIRED_STATUS,
  VaultTokenSchema,
  type BackupSummary,
} from '@/domain/server/backup-vault';
import {
  CalendarPushProviderSchema,
  CreateCalendarChannelRequestSchema,
  UpdateCalendarChannelRequestSchema,
} from '@/domain/server/calendar-channels';
import type { DeletionReceipt } from '@/domain/server/deletion';
import { AvailabilityProfileRequestSchema } from '@/domain/server/published-profile';
import {
  DraftRejectRequestSchema,
  OcrRequestSchema,
  type OcrResponse,
} from '@/domain/server/receipt-reading';
import {
  SHARE_MAX_ACTIVE_LINKS,
  ShareCreateRequestSchema,
  type ShareAccessEntry,
  type ShareEnvelope,
  type ShareLinkSummary,
} from '@/domain/share-links/share-records';
import { DeleteMyDataParamsSchema } from '@/server-rules/deletion-requests';
import {
  checkShareExpiry,
  isShareExpired,
  SHARE_BODY_LIMIT,
  SHARE_TOKEN_BYTES,
  ShareParamsSchema,
  shareTokenFrom,
  userAgentFamily,
} from '@/server-rules/share-viewer';

// What the app's server keeps, and how it answers each request.

export const SERVER_URL = 'https://api.velno.example';

/**
 * With neither body nor page, as in `done`, it is a bare status.
 */
export type Answer = {
  readonly status: number;
  readonly body?: unknown;
  /** In place of a body: the page of a proxy, or of a guest Wi-Fi. */
  readonly page?: string;
};
const ok = (body: unknown): Answer => ({ status: 200, body });
export const done: Answer = { status: 204 };
/**
 * What `more` holds stands beside the error: `{ invalid: ['x'] }` gives `{ error:
 * 'invalid_domains', invalid: ['x'] }`.
 */
export const refuse = (status: number, error: string, more?: object): Answer => ({
  status,
  body: { error, ...more },
});
/**
 * The form in which Fastify reports its own errors. Here `error` is the name of the status,
 * whereas `refuse` puts a code there that the app can compare.
 */
export const frameworkError = (
  statusCode: number,
  error: string,
  message: string,
  code?: string,
): Answer => ({
  status: statusCode,
  body: { statusCode, code, error, message },
});

type StoredBackup = {
  readonly backup: BackupSummary;
  readonly ciphertext: string;
  /**
   * The blobs that this version needs. They stay on the server as long as a kept version lists
   * them.
   */
  readonly blobIds: readonly string[];
};
/**
 * `sizeBytes` counts the decoded bytes, not the base64 text.
 */
type StoredBlob = { readonly ciphertext: string; readonly sizeBytes: number };
/**
 * Once retired, a vault stays so: `vaultRoute` turns away each later call before it could change
 * the flag.
 */
type Vault = { backups: StoredBackup[]; blobs: Map<string, StoredBlob>; isRetired: boolean };
/**
 * The newest access comes first.
 */
type StoredShare = { readonly envelope: ShareEnvelope; readonly accesses: ShareAccessEntry[] };

/** What the server keeps. Tests read it, and set what a route is to answer. */
export function emptyState() {
  const me: MeResponse = {
    userId: 'user-1',
    inboxAddress: 'user-1@in.velno.example',
    trustedSenders: [],
    forwardingAddresses: [],
    pendingForwardingAddresses: [],
    aiConsent: false,
    intakeSummaryEmails: true,
  };
  return {
    me,
    tokens: new Set<string>(),
    devices: 0,
    /** Null when nothing there can read a photo. */
    reading: null as OcrResponse | null,
    drafts: [] as Readonly<Record<string, unknown>>[],
    rejections: [] as { readonly id: string; readonly reason: string }[],
    channels: new Map<string, { readonly provider: string; expiresAt?: string }>(),
    calendarChangedAt: null as string | null,
    feedback: [] as z.infer<typeof FeedbackRequestSchema>[],
    deletions: [] as DeletionReceipt[],
    /** By their tokens. */
    vaults: new Map<string, Vault>(),
    vaultQuotaBytes: 200 * 1024 * 1024,
    backupsMade: 0,
    /** By the tokens of their links. */
    shares: new Map<string, StoredShare>(),
    /** What recruiters see of the user. */
    publicProfile: null as PublicAvailabilityProfile | null,
  };
}
/**
 * Derived from the value, which is why empty lists and nulls are cast above: a bare `null` would
 * allow nothing else later.
 */
type State = ReturnType<typeof emptyState>;

type Call<Body> = {
  readonly state: State;
  readonly body: Body;
  /** What stands in the path for ":id". */
  readonly id: string;
  readonly query: URLSearchParams;
  /** Of the device. */
  readonly token: string;
  readonly vaultToken: string | null;
  readonly userAgent: string | null;
};
/**
 * The body is unknown here because routes with different schemas share one table. `route` restores
 * its type.
 */
type Route = { readonly schema: z.ZodType; answer(call: Call<unknown>): Answer };

/**
 * The body is parsed before `answer` runs, so one that doesn't fit throws while the state is still
 * untouched. The answer gets the output of the schema, not the raw body.
 */
const route = <Schema extends z.ZodType>(
  schema: Schema,
  answer: (call: Call<z.output<Schema>>) => Answer,
): Route => ({ schema, answer: (call) => answer({ ...call, body: schema.parse(call.body) }) });

/** A route for who has a vault's token. A vault comes into being when it is first asked for. */
const vaultRoute = <Schema extends z.ZodType>(
  schema: Schema,
  answer: (vault: Vault, call: Call<z.output<Schema>>) => Answer,
): Route =>
  route(schema, (call) => {
    // `safeParse` turns a missing or malformed token into a 401 instead of an exception. The body
    // has been parsed by then, so a bad body throws even without a token.
    const token = VaultTokenSchema.safeParse(call.vaultToken).data;
    if (!token) return refuse(401, 'unauthorized');
    const { vaults } = call.state;
    const vault = vaults.get(token) ?? { backups: [], blobs: new Map(), isRetired: false };
    vaults.set(token, vault);
    // A retired vault is kept in the map for this answer. If it were removed, its token would get
    // a new, empty vault, and a phone that still uses it wouldn't learn that it was retired.
    if (vault.isRetired) return refuse(VAULT_RETIRED_STATUS, 'vault_retired');
    return answer(vault, call);
  });

/**
 * "AAAA" is four characters but three bytes.
 */
const sizeOf = (base64: string) => Buffer.from(base64, 'base64').length;
const usedBytes = ({ blobs }: Vault) =>
  [...blobs.values()].reduce((sum, { sizeBytes }) => sum + sizeBytes, 0);

/**
 * Accepts only a call without any body, while `EMPTY` wants an object without keys.
 */
const NO_BODY = z.undefined();
const EMPTY = z.strictObject({});
const MAX_CHANNELS = 10;
const MAX_MESSAGES = 5;

/**
 * Tells whether the draft was there. A second answer to the same draft thus finds nothing and gets
 * a 404.
 */
function takeDraft(state: State, id: string): boolean {
  const index = state.drafts.findIndex((draft) => draft.id === id);
  if (index !== -1) state.drafts.splice(index, 1);
  return index !== -1;
}

/**
 * Blobs go together with the backups that list them. Whether the vault is retired isn't touched.
 */
function empty(vault: Vault): void {
  vault.backups = [];
  vault.blobs.clear();
}

/**
 * Receipts are numbered by how many there are: the first is "deletion-1". Where `removed` isn't
 * given, it is undefined and JSON leaves it out.
 */
function noteDeletion(state: State, scope: DeletionReceipt['scope'], removed?: number): Answer {
  const id = `deletion-${state.deletions.length + 1}`;
  const receipt = { id, scope, deletedAt: new Date().toISOString(), removed };
  state.deletions.push(receipt);
  return ok({ receipt });
}

/**
 * Takes an entry of the map as it comes. The status is worked out at the time of asking, so a link
 * expires without anything being stored. The first access is the last in time, since new ones are
 * put in front.
 */
function linkOf([token, { envelope, accesses }]: [string, StoredShare]): ShareLinkSummary {
  const { createdAt, expiresAt, ciphertext } = envelope;
  return {
    token,
    createdAt,
    expiresAt,
    status: isShareExpired(envelope, new Date()) ? 'expired' : 'active',
    sizeBytes: sizeOf(ciphertext),
    accessCount: accesses.length,
    lastAccessedAt: accesses[0]?.accessedAt ?? null,
  };
}

/** Whoever has a link opens it, without an account. */
const OPEN_SHARE = 'GET /v1/share/:id';
/**
 * A phone has no token until the first of these has given it one.
 */
export const PUBLIC_ROUTES = ['POST /v1/devices', OPEN_SHARE];

const ROUTES: Readonly<Record<string, Route>> = {
  'POST /v1/devices': route(EMPTY, ({ state }) => {
    // Each call makes another token, but all devices belong to the one user in `state.me`.
    state.devices += 1;
    const token = `token-${state.devices}`;
    state.tokens.add(token);
    const { userId, inboxAddress } = state.me;
    return ok({ userId, token, inboxAddress });
  }),

  'GET /v1/me': route(NO_BODY, ({ state }) => ok(state.me)),
  'PUT /v1/me/trusted-senders': route(TrustedSendersRequestSchema, ({ state, body }) => {
    // One bad domain refuses the whole list, and the stored one stays.
    const invalid = body.domains.filter((domain) => !domain.includes('.'));
    if (invalid.length > 0) return refuse(400, 'invalid_domains', { invalid });
    state.me = { ...state.me, trustedSenders: body.domains };
    return ok(state.me);
  }),
  'PUT /v1/me/forwarding-addresses': route(ForwardingAddressesRequestSchema, ({ state, body }) => {
    const invalid = body.addresses.filter((address) => !address.includes('@'));
    if (invalid.length > 0) return refuse(400, 'invalid_addresses', { invalid });
    const { forwardingAddresses, pendingForwardingAddresses } = state.me;
    // An address is pending if it is new or was pending before. With "a" confirmed and "b"
    // pending, the list a, b, c leaves b and c pending. An address that was taken off and comes
    // back has to be confirmed again.
    const pending = body.addresses.filter(
      (address) =>
        !forwardingAddresses.includes(address) || pendingForwardingAddresses.includes(address),
    );
    state.me = {
      ...state.me,
      forwardingAddresses: body.addresses,
      pendingForwardingAddresses: pending,
    };
    return ok(state.me);
  }),
  'POST /v1/me/forwarding-addresses/resend': route(
    ResendForwardingRequestSchema,
    ({ state, body }) => {
      if (!state.me.forwardingAddresses.includes(body.address)) {
        return refuse(404, 'unknown_address');
      }
      const pending = state.me.pendingForwardingAddresses.includes(body.address);
      return ok({ status: pending ? 'sent' : 'already_confirmed' });
    },
  ),
  'PUT /v1/me/ai-consent': route(AiConsentRequestSchema, ({ state, body }) => {
    state.me = { ...state.me, aiConsent: body.enabled };
    return ok(state.me);
  }),
  'PUT /v1/me/intake-summary-emails': route(IntakeSummaryEmailsRequestSchema, ({ state, body }) => {
    state.me = { ...state.me, intakeSummaryEmails: body.enabled };
    return ok(state.me);
  }),

  'DELETE /v1/me': route(NO_BODY, ({ state, token }) => {
    state.tokens.delete(token);
    return noteDeletion(state, 'account');
  }),
  'DELETE /v1/me/data/:id': route(NO_BODY, ({ id, state, vaultToken }) => {
    // Here ":id" stands for the scope, and one that the schema doesn't know throws.
    const { scope } = DeleteMyDataParamsSchema.parse({ scope: id });
    if (scope === 'recruiter_profile') state.publicProfile = null;
    // False for other scopes and undefined for a token without a vault; both get a receipt with 0
    // removed. Unlike `vaultRoute`, this makes no vault for an unknown token.
    const vault = scope === 'cloud_backups' && state.vaults.get(vaultToken ?? '');
    if (!vault) return noteDeletion(state, scope, 0);
    if (vault.isRetired) return refuse(VAULT_RETIRED_STATUS, 'vault_retired');
    // Counted before `empty` takes the backups away.
    const removed = vault.backups.length;
    empty(vault);
    return noteDeletion(state, scope, removed);
  }),

  'POST /v1/ocr': route(OcrRequestSchema, ({ state }) =>
    state.reading ? ok(state.reading) : refuse(501, 'ocr_unavailable'),
  ),

  'GET /v1/drafts': route(NO_BODY, ({ state }) => ok(state.drafts)),
  'POST /v1/drafts/:id/ack': route(EMPTY, ({ state, id }) =>
    takeDraft(state, id) ? ok({ status: 'acknowledged' }) : refuse(404, 'draft_not_found'),
  ),
  'POST /v1/drafts/:id/reject': route(DraftRejectRequestSchema, ({ state, id, body }) => {
    if (!takeDraft(state, id)) return refuse(404, 'draft_not_found');
    state.rejections.push({ id, reason: body.reason });
    return ok({ status: 'rejected' });
  }),

  'POST /v1/calendar/channels': route(CreateCalendarChannelRequestSchema, ({ state, body }) => {
    if (state.channels.size >= MAX_CHANNELS) return refuse(409, 'channel_limit');
    const channelId = `channel-${state.channels.size + 1}`;
    // The parsed body itself is stored as the channel, and a later PATCH sets `expiresAt` on it.
    state.channels.set(channelId, body);
    const address = `${SERVER_URL}/hooks/${body.provider}`;
    // The same two things, a secret and an address, go by other names for Google than for the
    // rest.
    return ok(
      body.provider === 'google'
        ? { channelId, channelToken: 'secret', address }
        : { channelId, clientState: 'secret', notificationUrl: address },
    );
  }),
  'PATCH /v1/calendar/channels/:id': route(
    UpdateCalendarChannelRequestSchema,
    ({ state, id, body }) => {
      const channel = state.channels.get(id);
      if (!channel) return refuse(404, 'not_found');
      // Text that can't be read as a date is refused, and the earlier expiry stays.
      if (Number.isNaN(Date.parse(body.expiresAt))) return refuse(400, 'invalid_expiry');
      channel.expiresAt = body.expiresAt;
      return done;
    },
  ),
  'DELETE /v1/calendar/channels/:id': route(NO_BODY, ({ state, id }) =>
    state.channels.delete(id) ? done : refuse(404, 'not_found'),
  ),
  'DELETE /v1/calendar/channels': route(NO_BODY, ({ state, query }) => {
    const provider = CalendarPushProviderSchema.parse(query.get('provider'));
    // A Map may lose entries while it is walked through. If no channel matches, the answer is
    // still `done`, whereas deleting a single unknown channel gives a 404.
    for (const [id, channel] of state.channels) {
      if (channel.provider === provider) state.channels.delete(id);
    }
    return done;
  }),

  'GET /v1/sync-status': route(NO_BODY, ({ state }) =>
    ok({ calendarChangedAt: state.calendarChangedAt, pendingDrafts: state.drafts.length }),
  ),

  'GET /v1/backups': vaultRoute(NO_BODY, ({ backups }) =>
    ok({ backups: backups.map(({ backup }) => backup) }),
  ),
  'PUT /v1/backups': vaultRoute(BackupUploadRequestSchema, (vault, { body, state }) => {
    const { blobIds = [], ciphertext, formatVersion } = body;
    state.backupsMade += 1;
    const backup = {
      id: `backup-${state.backupsMade}`,
      createdAt: new Date().toISOString(),
      sizeBytes: sizeOf(ciphertext),
      formatVersion,
    };
    // Newest first, so the cut drops the oldest versions.
    const backups = [{ backup, ciphertext, blobIds }, ...vault.backups];
    vault.backups = backups.slice(0, BACKUP_VERSIONS_KEPT);
    // A blob goes when no kept version lists it. If an old version with p and q drops out and a
    // newer one lists q, p is deleted and q stays. Photos therefore have to be listed anew in each
    // backup, even if they were uploaded long ago.
    const listed = new Set(vault.backups.flatMap((kept) => kept.blobIds));
    for (const id of vault.blobs.keys()) if (!listed.has(id)) vault.blobs.delete(id);
    return ok({ backup });
  }),
  'DELETE /v1/backups': vaultRoute(NO_BODY, (vault, { query }) => {
    empty(vault);
    // Set after emptying: the token then leads to the retired status, not to an empty list.
    // Without `retire=true` the vault can be used again at once.
    vault.isRetired = query.get('retire') === 'true';
    return done;
  }),
  'GET /v1/backups/:id': vaultRoute(NO_BODY, ({ backups }, { id }) => {
    const found = backups.find(({ backup }) => backup.id === id);
    if (!found) return refuse(404, 'backup_not_found');
    return ok({ backup: found.backup, ciphertext: found.ciphertext });
  }),
  'GET /v1/backup-blobs': vaultRoute(NO_BODY, (vault, { state }) =>
    ok({
      blobs: [...vault.blobs].map(([id, { sizeBytes }]) => ({ id, sizeBytes })),
      usedBytes: usedBytes(vault),
      quotaBytes: state.vaultQuotaBytes,
    }),
  ),
  'PUT /v1/backup-blobs/:id': vaultRoute(
    BackupBlobUploadRequestSchema,
    (vault, { body: { ciphertext }, id, state }) => {
      const sizeBytes = sizeOf(ciphertext);
      // A vault may be filled exactly: with 10 bytes left, a blob of 10 is stored and one of 11 is
      // refused.
      if (usedBytes(vault) + sizeBytes > state.vaultQuotaBytes) {
        return refuse(429, 'backup_quota_exceeded');
      }
      vault.blobs.set(id, { ciphertext, sizeBytes });
      return ok({ blob: { id, sizeBytes }, usedBytes: usedBytes(vault) });
    },
  ),
  'GET /v1/backup-blobs/:id': vaultRoute(NO_BODY, ({ blobs }, { id }) => {
    const blob = blobs.get(id);
    if (!blob) return refuse(404, 'blob_not_found');
    const { ciphertext, sizeBytes } = blob;
    return ok({ blob: { id, sizeBytes }, ciphertext });
  }),

  'POST /v1/share': route(ShareCreateRequestSchema, ({ state, body: { envelope } }) => {
    // Measures the envelope as JSON text, with its wrapper, and comes before the checks of expiry
    // and number.
    if (JSON.stringify({ envelope }).length > SHARE_BODY_LIMIT) return refuse(413, 'too_large');
    const checked = checkShareExpiry(envelope, new Date());
    if (!checked.ok) return refuse(400, `share_${checked.error}`);
    // Expired links remain in the map but don't count towards the limit.
    const active = [...state.shares].map(linkOf).filter(({ status }) => status === 'active');
    if (active.length >= SHARE_MAX_ACTIVE_LINKS) return refuse(409, 'share_limit_reached');
    const token = shareTokenFrom(crypto.getRandomValues(new Uint8Array(SHARE_TOKEN_BYTES)));
    // A Map keeps the order of insertion; the list of links is that order reversed, so the newest
    // comes first.
    state.shares.set(token, { envelope, accesses: [] });
    return ok({ token, expiresAt: envelope.expiresAt });
  }),
  'GET /v1/share': route(NO_BODY, ({ state }) =>
    ok({ links: [...state.shares].map(linkOf).reverse() }),
  ),
  [OPEN_SHARE]: route(NO_BODY, ({ state, id, userAgent }) => {
    // A token of the wrong form throws here, while a well-formed one that nobody has made gets the
    // 404.
    const { token } = ShareParamsSchema.parse({ token: id });
    const share = state.shares.get(token);
    if (!share) return refuse(404, 'share_not_found');
    const accessedAt = new Date().toISOString();
    // Put in front, because `linkOf` reads the first entry as the latest access.
    share.accesses.unshift({ accessedAt, uaFamily: userAgentFamily(userAgent) });
    return ok({ envelope: share.envelope });
  }),
  'GET /v1/share/:id/access': route(NO_BODY, ({ state, id }) => {
    const share = state.shares.get(id);
    return share ? ok({ accesses: share.accesses }) : refuse(404, 'share_not_found');
  }),
  'DELETE /v1/share/:id': route(NO_BODY, ({ state, id }) =>
    state.shares.delete(id) ? done : refuse(404, 'share_not_found'),
  ),

  'PUT /v1/availability-profile': route(
    AvailabilityProfileRequestSchema,
    ({ state, body: { profile } }) => {
      state.publicProfile = profile;
      return ok({ profile, updatedAt: new Date().toISOString() });
    },
  ),
  'DELETE /v1/availability-profile': route(NO_BODY, ({ state }) => {
    if (!state.publicProfile) return refuse(404, 'not_found');
    state.publicProfile = null;
    return done;
  }),

  'POST /v1/feedback': route(
    FeedbackRequestSchema.extend({ message: z.string() }),
    ({ state, body }) => {
      // The route widens `message` to any string, so that blank and overlong ones get these
      // answers instead of failing in the schema. Spaces alone count as blank.
      if (body.message.trim() === '') return refuse(400, 'empty_message');
      if (body.message.length > FEEDBACK_MESSAGE_MAX_LENGTH) {
        const message = 'Request body is too large';
        return frameworkError(413, 'Payload Too Large', message, 'FST_ERR_CTP_BODY_TOO_LARGE');
      }
      // Five messages are taken for each state; the sixth gets the 429.
      if (state.feedback.length >= MAX_MESSAGES) {
        return frameworkError(429, 'Too Many Requests', 'Rate limit exceeded');
      }
      state.feedback.push(body);
      const id = `feedback-${state.feedback.length}`;
      return ok({ status: 'received', id, receivedAt: '2026-03-01T12:00:00.000Z' });
    },
  ),
};

/**
 * Expects the path without its query. "GET /v1/share/abc/access" gives the route "GET
 * /v1/share/:id/access" with the id "abc".
 */
export function findRoute(method: string, path: string) {
  for (const [name, found] of Object.entries(ROUTES)) {
    // ":id" matches a single part of the path, without a slash, and the whole text has to match.
    // "/v1/share/:id" therefore doesn't catch "/v1/share/abc/access".
    const pattern = new RegExp(`^${name.replace(':id', '([^/]+)')}$`);
    const match = pattern.exec(`${method} ${path}`);
    // An escaped id is decoded, "a%40b" to "a@b". Routes without ":id" give an empty one.
    if (match) return { name, found, id: decodeURIComponent(match[1] ?? '') };
  }
  return undefined;
}
