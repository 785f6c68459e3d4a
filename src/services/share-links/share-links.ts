/*
 * Publishes the accountant's package as an encrypted link, and lists, inspects and revokes such
 * links. To create one, the records are taken from the store, packed with a PDF if there is one,
 * sealed with a new key and uploaded; the key goes into the URL and not to the server. Every
 * request passes through `attempt`, which turns failures into a `ShareLinkError`, so callers get a
 * `Result` rather than a rejection.
 */
import type { Period } from '@/domain/dates/periods';
import type { AccountantPackage } from '@/domain/reports/accountant-package';
import { isNetworkFailure, NetworkPageError } from '@/domain/server/network-failure';
import { generateShareKey } from '@/domain/share-links/envelope';
import {
  shareLinkErrorFromResponse,
  shareLinkErrorFromSeal,
  type ShareLinkError,
} from '@/domain/share-links/share-link-errors';
import { sealAccountantShare } from '@/domain/share-links/share-package';
import type { ShareAccessEntry, ShareLinkSummary } from '@/domain/share-links/share-records';
import { buildShareUrl } from '@/domain/share-links/share-url';
import { err, mapResult, ok, type Result } from '@/domain/values/result';
import type { Timestamp } from '@/domain/values/timestamp';
import type { Bytes } from '@/platform/bytes';
import { clock } from '@/platform/clock';
import { pdfPrinter } from '@/platform/pdf-printer';
import { useStore } from '@/store/store';
import { selectTaxRecords } from '@/store/tax-selectors';
import { config } from '../config';
import { reportHandled } from '../error-reports/reporter';
import {
  accountantPackagePdfBase64,
  previewAccountantPackage,
} from '../exports/accountant-package';
import { api } from '../server/api';
import { ApiError, isAccountUnknown } from '../server/api-error';
import { DemoModeError } from '../session/demo-guard';
import { deviceShareCrypto } from './share-crypto';

// Nothing of a link stays on the phone: the server knows which links there are, and only who has a
// link has its key.

function shareErrorOf(error: unknown): ShareLinkError {
  // The order of these checks decides the answer. An unknown account comes before the general
  // `ApiError`, so that the user is asked to sign in whatever the status would map to.
  if (isAccountUnknown(error)) return 'sign_in';
  // Status and code both count: 413 with an empty body gives `too_large`, and 409 with
  // `share_limit_reached` gives `limit_reached`.
  if (error instanceof ApiError) return shareLinkErrorFromResponse(error.status, error.serverCode);
  // Comes before the wider check for network failures, so that it keeps a message of its own.
  if (error instanceof NetworkPageError) return 'network_page';
  if (isNetworkFailure(error)) return 'offline';
  return error instanceof DemoModeError ? 'unavailable' : 'failed';
}

/**
 * Takes a function, not a promise, so that no request has started when the session is found
 * missing.
 */
async function attempt<Reply>(
  request: () => Promise<Reply>,
): Promise<Result<Reply, ShareLinkError>> {
  if (!useStore.getState().session) return err('sign_in');
  try {
    return ok(await request());
  } catch (error) {
    const kind = shareErrorOf(error);
    // The other kinds tell the user what is wrong; this one is unexpected and would otherwise go
    // unnoticed.
    if (kind === 'failed') {
      reportHandled(error, { area: 'share', detail: { operation: 'shareLinkRequest' } });
    }
    return err(kind);
  }
}

type LinkChoice = {
  readonly period: Period;
  readonly includePersonal: boolean;
  readonly ttlDays: number;
};

export type CreatedShareLink = {
  /** The only copy of the key. */
  readonly url: string;
  readonly expiresAt: Timestamp;
  readonly includesPdf: boolean;
  /** Without the PDF, tells whether it was too large or could not be made. */
  readonly pdfWasMade: boolean;
};

/** Publishes the accountant's package as it was when this was called. */
export async function createShareLink(
  choice: LinkChoice,
): Promise<Result<CreatedShareLink, ShareLinkError>> {
  // Read before the first `await`, so changes made while the PDF is printed don't get into the
  // package.
  const records = selectTaxRecords(useStore.getState());
  const key = generateShareKey(deviceShareCrypto);
  try {
    const sealed = await sealPackage(choice, records, key);
    if (!sealed.ok) return sealed;
    const { envelope, includesPdf, pdfWasMade } = sealed.value;
    const created = await attempt(() => api.createShareLink(envelope));
    // The URL has to be built before `finally` runs, because the key is zeros after that.
    return mapResult(created, ({ token, expiresAt }) => ({
      url: buildShareUrl(config.shareViewerUrl, token, key),
      expiresAt,
      includesPdf,
      pdfWasMade,
    }));
  } finally {
    // Wipes the key on success, refusal and exception alike. The URL is a string and keeps its own
    // copy.
    key.fill(0);
  }
}

async function sealPackage(
  { period, includePersonal, ttlDays }: LinkChoice,
  records: ReturnType<typeof selectTaxRecords>,
  key: Bytes,
) {
  try {
    const owner = useStore.getState().billingIdentity;
    const pkg = previewAccountantPackage(period, includePersonal, records);
    const pdfBase64 = await packagePdf(pkg);
    // Read after the PDF is done, so that the time given to the sealing is that of the sealing and
    // not of the press.
    const now = clock.now();
    const sharing = { pkg, ctx: records, pdfBase64, owner, key, now, ttlDays };
    const sealed = await sealAccountantShare(deviceShareCrypto, sharing);
    // A refusal by the sealing is an expected outcome and isn't reported, unlike an exception.
    if (!sealed.ok) return err(shareLinkErrorFromSeal(sealed.error));
    // Compares with `undefined` because the PDF may be made and still be left out: then
    // `pdfWasMade` is true and `includesPdf` false.
    return ok({ ...sealed.value, pdfWasMade: pdfBase64 !== undefined });
  } catch (error) {
    reportHandled(error, { area: 'share', detail: { operation: 'sealPackage' } });
    return err('failed');
  }
}

/** The tables have all the figures too, so a link is worth making without the PDF. */
async function packagePdf(pkg: AccountantPackage): Promise<string | undefined> {
  // A platform that can't write PDF files is no failure, so nothing is reported.
  if (!pdfPrinter.writesFiles) return undefined;
  try {
    return await accountantPackagePdfBase64(pkg);
  } catch (error) {
    const detail = { operation: 'renderPackagePdf' };
    reportHandled(error, { area: 'share', level: 'warning', detail });
    return undefined;
  }
}

export async function listShareLinks(): Promise<
  Result<readonly ShareLinkSummary[], ShareLinkError>
> {
  // The method is passed bare and so runs without `api` as its `this`.
  return mapResult(await attempt(api.listShareLinks), ({ links }) => links);
}

export async function loadShareAccessLog(
  token: string,
): Promise<Result<readonly ShareAccessEntry[], ShareLinkError>> {
  return mapResult(await attempt(() => api.shareAccessLog(token)), ({ accesses }) => accesses);
}

/** A link that is gone already is as good as revoked. */
export async function revokeShareLink(token: string): Promise<Result<void, ShareLinkError>> {
  const revoked = await attempt(() => api.revokeShareLink(token));
  // Only `not_found` counts as success. Other errors, such as `offline` or `unavailable`, go back
  // to the caller, since the link may still work.
  return revoked.ok || revoked.error === 'not_found' ? ok(undefined) : revoked;
}
