/*
 * Gives each call to the server its route, method, body and the schema that its reply must fit,
 * and leaves the exchange to the helpers in `requests`. These get the device an account when it
 * needs one, add its token, and throw on a refusal or a reply that doesn't fit, so failures reach
 * the caller as rejected promises. Calls about backups and their blobs carry a vault token as
 * well, in a header of its own.
 */
import type { PublicAvailabilityProfile } from '@/domain/availability/public-profile';
import { FeedbackResponseSchema, type FeedbackRequest } from '@/domain/feedback';
import {
  AiConsentResponseSchema,
  ForwardingAddressesResponseSchema,
  IntakeSummaryEmailsResponseSchema,
  MeResponseSchema,
  ResendForwardingResponseSchema,
  TrustedSendersResponseSchema,
} from '@/domain/server/account-settings';
import {
  BACKUP_VAULT_HEADER,
  BackupBlobDownloadResponseSchema,
  BackupBlobListResponseSchema,
  BackupBlobUploadResponseSchema,
  BackupDownloadResponseSchema,
  BackupListResponseSchema,
  BackupUploadResponseSchema,
  type BackupBlobUploadRequest,
  type BackupUploadRequest,
} from '@/domain/server/backup-vault';
import {
  CalendarChannelResponseSchemas,
  SyncStatusResponseSchema,
  type CalendarPushProvider,
} from '@/domain/server/calendar-channels';
import {
  DeleteAccountResponseSchema,
  DeleteMyDataResponseSchema,
  type ServerDeletionScope,
} from '@/domain/server/deletion';
import { AvailabilityProfileResponseSchema } from '@/domain/server/published-profile';
import {
  ApiReceiptDraftSchema,
  DRAFT_REJECTION_REASON_MAX_LENGTH,
  DraftAckResponseSchema,
  DraftRejectResponseSchema,
  OcrResponseSchema,
} from '@/domain/server/receipt-reading';
import {
  ShareAccessLogResponseSchema,
  ShareCreateResponseSchema,
  ShareListResponseSchema,
  type ShareEnvelope,
} from '@/domain/share-links/share-records';
import { parseId } from '@/domain/values/id';
import {
  request,
  requestEach,
  requestMaybeContent,
  requestNoContent,
  TRANSFER_TIMEOUT_MS,
  type SkippedItem,
} from './requests';

/**
 * Keeps an id within its part of the path: `a/b` becomes `a%2Fb` and can't lead to another route.
 */
const segment = encodeURIComponent;
/**
 * Travels beside the `authorization` header that `send` adds, so the server gets the account's
 * token and the vault's.
 */
const vault = (token: string) => ({ [BACKUP_VAULT_HEADER]: token });

/** The server has to hear of a draft that the app can't read, or it would send it for ever. */
function rejectionOf({ item, error }: SkippedItem) {
  // The item failed its schema and may be anything. Null or a bare string is no `Object` and
  // counts as having no id; `in` would throw on it.
  const id = parseId(item instanceof Object && 'id' in item ? item.id : undefined);
  // Cut after the prefix is added, so the whole reason keeps to the limit and only the end of a
  // long error is lost.
  const reason = `client_parse_failed: ${error}`.slice(0, DRAFT_REJECTION_REASON_MAX_LENGTH);
  // An empty list makes `flatMap` drop the item, since without an id there is no draft to name in
  // a rejection.
  return id === null ? [] : [{ id, reason }];
}

/** Everything that the app asks of its server. */
export const api = {
  // Like the other calls, it may register the phone first, and it fails without a request when
  // there is neither an account nor a session.
  me: () => request('/v1/me', MeResponseSchema),

  // Sends the list as a whole. If the server refuses entries, `invalid` of the `ApiError` names
  // those that stand in this body. The same holds for the forwarding addresses.
  setTrustedSenders: (domains: readonly string[]) =>
    request('/v1/me/trusted-senders', TrustedSendersResponseSchema, {
      method: 'PUT',
      body: { domains },
    }),

  setForwardingAddresses: (addresses: readonly string[]) =>
    request('/v1/me/forwarding-addresses', ForwardingAddressesResponseSchema, {
      method: 'PUT',
      body: { addresses },
    }),

  // The address goes in the body and so stays out of the path, from which error reports take their
  // route.
  resendForwardingConfirmation: (address: string) =>
    request('/v1/me/forwarding-addresses/resend', ResendForwardingResponseSchema, {
      method: 'POST',
      body: { address },
    }),

  /** With a token, for another account than the device's own. */
  setAiConsent: (enabled: boolean, token?: string) =>
    request('/v1/me/ai-consent', AiConsentResponseSchema, {
      method: 'PUT',
      body: { enabled },
      token,
    }),

  setIntakeSummaryEmails: (enabled: boolean) =>
    request('/v1/me/intake-summary-emails', IntakeSummaryEmailsResponseSchema, {
      method: 'PUT',
      body: { enabled },
    }),

  /** Null when the server keeps no record of the deletion. */
  async deleteMe() {
    const reply = await requestMaybeContent('/v1/me', DeleteAccountResponseSchema, {
      method: 'DELETE',
    });
    // A reply of 204 has come as null and is passed on as such; otherwise the receipt alone is.
    return reply && reply.receipt;
  },

  // The vault's header is left out altogether when no token is given.
  async deleteMyData(scope: ServerDeletionScope, vaultToken?: string) {
    const { receipt } = await request(`/v1/me/data/${scope}`, DeleteMyDataResponseSchema, {
      method: 'DELETE',
      headers: vaultToken ? vault(vaultToken) : {},
    });
    return receipt;
  },

  /** The caller acknowledges each draft, and rejects each malformed one for the reason given. */
  async drafts() {
    // Read one by one, so a bad draft doesn't hold up the others: of three with one malformed, two
    // are still given as drafts. A reply that is no array throws all the same.
    const { items, skipped } = await requestEach('/v1/drafts', ApiReceiptDraftSchema);
    return { drafts: items, malformed: skipped.flatMap(rejectionOf) };
  },

  // The empty object is sent as `{}`; `send` goes without a body only when none is given.
  ackDraft: (id: string) =>
    request(`/v1/drafts/${segment(id)}/ack`, DraftAckResponseSchema, { method: 'POST', body: {} }),

  // Sends the reason uncut: only those made by `rejectionOf` are sure to keep to the greatest
  // length.
  rejectDraft: (id: string, reason: string) =>
    request(`/v1/drafts/${segment(id)}/reject`, DraftRejectResponseSchema, {
      method: 'POST',
      body: { reason },
    }),

  // `send` compares the timeout with this very constant: it then limits only the silence, not the
  // time for the whole body. Any other value, even a longer one, brings the second limit back.
  ocr: (imageBase64: string, mimeType = 'image/jpeg') =>
    request('/v1/ocr', OcrResponseSchema, {
      method: 'POST',
      body: { imageBase64, mimeType },
      timeoutMs: TRANSFER_TIMEOUT_MS,
    }),

  // The type parameter keeps the provider that was passed, so the schema looked up, and the type
  // of the reply with it, belongs to that provider.
  createCalendarChannel: <Provider extends CalendarPushProvider>(provider: Provider) =>
    request('/v1/calendar/channels', CalendarChannelResponseSchemas[provider], {
      method: 'POST',
      body: { provider },
    }),

  // Any status from 200 to 299 is a success here, and the reply is closed unread. This goes for
  // all calls through `requestNoContent`.
  deleteCalendarChannel: (channelId: string) =>
    requestNoContent(`/v1/calendar/channels/${segment(channelId)}`, { method: 'DELETE' }),

  setCalendarChannelExpiry: (channelId: string, expiresAt: string) =>
    requestNoContent(`/v1/calendar/channels/${segment(channelId)}`, {
      method: 'PATCH',
      body: { expiresAt },
    }),

  // Needs no channel id, unlike the deletion of a single channel.
  deleteCalendarChannels: (provider: CalendarPushProvider) =>
    requestNoContent(`/v1/calendar/channels?provider=${provider}`, { method: 'DELETE' }),

  syncStatus: () => request('/v1/sync-status', SyncStatusResponseSchema),

  // The vault token goes in a header, which keeps it out of the URL and of the route in error
  // reports.
  uploadBackup: (vaultToken: string, body: BackupUploadRequest) =>
    request('/v1/backups', BackupUploadResponseSchema, {
      method: 'PUT',
      body,
      headers: vault(vaultToken),
      timeoutMs: TRANSFER_TIMEOUT_MS,
    }),

  listBackups: (vaultToken: string) =>
    request('/v1/backups', BackupListResponseSchema, { headers: vault(vaultToken) }),

  /** With `retire`, the vault is closed for good. */
  deleteBackups: (vaultToken: string, { retire = false }: { readonly retire?: boolean } = {}) =>
    requestNoContent(`/v1/backups${retire ? '?retire=true' : ''}`, {
      method: 'DELETE',
      headers: vault(vaultToken),
    }),

  // A reply that doesn't fit the schema rejects with an error that has already reported itself, so
  // the caller needn't report it again.
  downloadBackup: (vaultToken: string, id: string) =>
    request(`/v1/backups/${segment(id)}`, BackupDownloadResponseSchema, {
      headers: vault(vaultToken),
      timeoutMs: TRANSFER_TIMEOUT_MS,
    }),

  listBackupBlobs: (vaultToken: string) =>
    request('/v1/backup-blobs', BackupBlobListResponseSchema, { headers: vault(vaultToken) }),

  // The caller chooses the blob's id, whereas `uploadBackup` puts none in its path.
  uploadBackupBlob: (vaultToken: string, blobId: string, body: BackupBlobUploadRequest) =>
    request(`/v1/backup-blobs/${segment(blobId)}`, BackupBlobUploadResponseSchema, {
      method: 'PUT',
      body,
      headers: vault(vaultToken),
      timeoutMs: TRANSFER_TIMEOUT_MS,
    }),

  downloadBackupBlob: (vaultToken: string, blobId: string) =>
    request(`/v1/backup-blobs/${segment(blobId)}`, BackupBlobDownloadResponseSchema, {
      headers: vault(vaultToken),
      timeoutMs: TRANSFER_TIMEOUT_MS,
    }),

  putAvailabilityProfile: (profile: PublicAvailabilityProfile) =>
    request('/v1/availability-profile', AvailabilityProfileResponseSchema, {
      method: 'PUT',
      body: { profile },
    }),

  // Nothing is tried again at this level: after a rejection, the caller has to remember that the
  // profile may still be published.
  deleteAvailabilityProfile: () =>
    requestNoContent('/v1/availability-profile', { method: 'DELETE' }),

  // The envelope may be large, so it gets the same patience as a backup.
  createShareLink: (envelope: ShareEnvelope) =>
    request('/v1/share', ShareCreateResponseSchema, {
      method: 'POST',
      body: { envelope },
      timeoutMs: TRANSFER_TIMEOUT_MS,
    }),

  listShareLinks: () => request('/v1/share', ShareListResponseSchema),

  shareAccessLog: (id: string) =>
    request(`/v1/share/${segment(id)}/access`, ShareAccessLogResponseSchema),

  revokeShareLink: (id: string) =>
    requestNoContent(`/v1/share/${segment(id)}`, { method: 'DELETE' }),

  // The request is the whole body, not wrapped in a named field as a profile or an envelope is.
  sendFeedback: (body: FeedbackRequest) =>
    request('/v1/feedback', FeedbackResponseSchema, { method: 'POST', body }),
};
