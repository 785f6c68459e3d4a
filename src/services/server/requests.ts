import type { z } from 'zod';
import { apiRouteTemplate } from '@/domain/error-reports/api-route-template';
import {
  DeviceRegistrationResponseSchema,
  type DeviceRegistrationResponse,
} from '@/domain/server/device-registration';
import {
  hasTimedOut,
  isNetworkFailure,
  isNetworkPage,
  NetworkPageError,
} from '@/domain/server/network-failure';
import { err, ok, type Result } from '@/domain/values/result';
import { isTooDeep } from '@/domain/values/too-deep';
import { http } from '@/platform/http';
import { layHeaders } from '@/platform/http-exchange';
import type { HttpReply } from '@/platform/http.types';
import { useStore } from '@/store/store';
import { config } from '../config';
import { reportHandled } from '../error-reports/reporter';
import { assertNetworkAllowed } from '../session/demo-guard';
import { ApiError, InvalidResponseError } from './api-error';

const REQUEST_TIMEOUT_MS = 20_000;
/** For calls that carry whole backups and photos. */
export const TRANSFER_TIMEOUT_MS = 120_000;

export type RequestOptions = {
  readonly method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Sent as JSON. */
  readonly body?: object;
  /** Whether the server has to know the device, as it does unless told otherwise. */
  readonly auth?: boolean;
  /** Of the account to speak for, where that isn't the device's own yet. */
  readonly token?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly timeoutMs?: number;
};

/**
 * Gives the reply when the server took the request. Every other way it can end is an error: an
 * `ApiError` for a refusal, one of `isNetworkFailure` when no whole reply came, or none of the
 * server's.
 */
export async function send(path: string, options: RequestOptions = {}): Promise<HttpReply> {
  const {
    method = 'GET',
    body,
    auth = true,
    headers = {},
    timeoutMs = REQUEST_TIMEOUT_MS,
  } = options;
  const token = options.token ?? (auth ? (await ensureAccount()).token : '');
  // Last, since a demo may begin while the device registers. A registration comes by here as well.
  assertNetworkAllowed();

  const report = (error: unknown, failure: 'network' | 'timeout' | 'server', status?: number) =>
    reportHandled(error, {
      area: 'api',
      detail: { route: apiRouteTemplate(path), method, failure, attempts: 1, status },
    });
  const reportFailure = (error: unknown): never => {
    if (isNetworkFailure(error)) report(error, hasTimedOut(error) ? 'timeout' : 'network');
    throw error;
  };

  const sent = body && JSON.stringify(body);
  const reply = await http
    .send(
      {
        method,
        url: `${config.apiUrl}${path}`,
        headers: layHeaders(
          { 'content-type': 'application/json' },
          headers,
          token ? { authorization: `Bearer ${token}` } : {},
        ),
        body: sent,
      },
      // A large body may take longer than any fixed time, as long as it keeps coming.
      timeoutMs === TRANSFER_TIMEOUT_MS
        ? { silence: timeoutMs }
        : { silence: timeoutMs, body: timeoutMs },
    )
    .catch(reportFailure);
  if (isNetworkPage(reply)) {
    reply.close();
    return reportFailure(new NetworkPageError());
  }
  const text = () => reply.text().catch(reportFailure);
  if (reply.status >= 200 && reply.status < 300) return { ...reply, text };

  const said = (await text()) || reply.statusText || String(reply.status);
  const error = ApiError.fromBody(reply.status, said, sent);
  if (reply.status >= 500) report(error, 'server', reply.status);
  throw error;
}

async function jsonOf(path: string, reply: HttpReply): Promise<unknown> {
  const text = await reply.text();
  try {
    return JSON.parse(text);
  } catch {
    throw new InvalidResponseError(reply.status, path, 'body is not JSON');
  }
}

/** What the server sent, or what of it doesn't fit, without the value itself. */
function checked<T>(schema: z.ZodType<T>, value: unknown): Result<T, string> {
  // Fields that the app doesn't know may be kept, whatever is in them.
  if (isTooDeep(value)) return err('is nested too deep');
  const { data, error, success } = schema.safeParse(value);
  if (success) return ok(data);
  return err(
    error.issues.map(({ path, message }) => `${path.join('.')} ${message}`.trim()).join('; '),
  );
}

async function read<T>(path: string, schema: z.ZodType<T>, reply: HttpReply): Promise<T> {
  const result = checked(schema, await jsonOf(path, reply));
  if (result.ok) return result.value;
  throw new InvalidResponseError(reply.status, path, result.error);
}

export async function request<T>(
  path: string,
  schema: z.ZodType<T>,
  options?: RequestOptions,
): Promise<T> {
  return read(path, schema, await send(path, options));
}

/** Null when the server has nothing to say. */
export async function requestMaybeContent<T>(
  path: string,
  schema: z.ZodType<T>,
  options?: RequestOptions,
): Promise<T | null> {
  const reply = await send(path, options);
  if (reply.status !== 204) return read(path, schema, reply);
  reply.close();
  return null;
}

export async function requestNoContent(path: string, options?: RequestOptions): Promise<void> {
  (await send(path, options)).close();
}

export type SkippedItem = {
  readonly index: number;
  readonly item: unknown;
  readonly error: string;
};

/** Reads a list item by item, so that a bad one costs only itself. */
export async function requestEach<T>(
  path: string,
  itemSchema: z.ZodType<T>,
  options?: RequestOptions,
): Promise<{ items: T[]; skipped: SkippedItem[] }> {
  const reply = await send(path, options);
  const list = await jsonOf(path, reply);
  if (!Array.isArray(list)) throw new InvalidResponseError(reply.status, path, 'expected an array');

  const items: T[] = [];
  const skipped: SkippedItem[] = [];
  list.forEach((item: unknown, index) => {
    const result = checked(itemSchema, item);
    if (result.ok) items.push(result.value);
    else skipped.push({ index, item, error: result.error });
  });
  return { items, skipped };
}

let registration: Promise<DeviceRegistrationResponse> | undefined;

/** Whether the server may hold anything under an account of this device. */
export function hasAccount(): boolean {
  return registration !== undefined || useStore.getState().account !== null;
}

/** The device's account on the server, which it gets when it first needs one. */
export async function ensureAccount(): Promise<DeviceRegistrationResponse> {
  const { account, session } = useStore.getState();
  if (account) return account;
  if (!session) throw new Error('Sign in to use this');
  registration ??= register().finally(() => {
    registration = undefined;
  });
  return registration;
}

/** Has the server make a new account, which nobody uses yet. */
export const createAccount = (): Promise<DeviceRegistrationResponse> =>
  request('/v1/devices', DeviceRegistrationResponseSchema, {
    method: 'POST',
    body: {},
    auth: false,
  });

async function register(): Promise<DeviceRegistrationResponse> {
  const account = await createAccount();
  // A phone that was wiped in the meantime stays so.
  const { session, setAccount } = useStore.getState();
  if (session) setAccount(account);
  return account;
}
