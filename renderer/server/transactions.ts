import { currentDomain, withCacheBuster } from '../foundation/addresses';
import { UNKNOWN_ERROR } from '../foundation/errors/parseApiError';
import { urlScheme } from '../foundation/identity/appIdentity';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { redactQuery } from '../foundation/log/redactQuery';
import { sessionNumber } from '../foundation/session/sessionLife';
import { noteResponse } from './connectivity/noteResponse';
import { isAway } from './lostResponses/outcomeOfChange';
import { errorSummary, handleResponse, logResponse, showRateLimitNotice, type Verdict } from './transport/answers';
import { isMaintenancePage } from './transport/isMaintenancePage';
import { activeRefusalHold } from './transport/rateLimit';
import { buildHeaders } from './transport/requestHeaders';
import { type Cancellation, HttpFailure, type HttpResponse, sendHttp } from './transport/sendHttp';
import { withSessionRefresh } from './transport/sessionRefresh';

export const REQUEST_TIMEOUT_MS = 55_000;

/**
 * The error with which a request rejects. Usually, this is an object with `error` and `errorType`, even after a
 * timeout. When no response arrives for another reason, it is an `Error` whose `cause` is the original error.
 */
export interface TransactionError {
  error?: unknown;
  errorType?: string;
  status?: number;
  retryAfterMs?: number;
  refusedBy?: string;
  message?: string;
}

type Token = string | null | undefined;
type Result = unknown;

interface Verb {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Name of the request in log messages. */
  name: string;
  tag: string;
  isMultipart?: boolean;
}

const verbs = {
  get: { method: 'GET', name: 'GET', tag: 'get request' },
  post: { method: 'POST', name: 'POST', tag: 'post request' },
  postMultipart: { method: 'POST', name: 'POST-MULTIPART', tag: 'postMultipart request', isMultipart: true },
  put: { method: 'PUT', name: 'PUT', tag: 'PUT request' },
  putMultipart: { method: 'PUT', name: 'PUT-MULTIPART', tag: 'PUT-MULTIPART request', isMultipart: true },
  patch: { method: 'PATCH', name: 'PATCH', tag: 'PATCH request' },
  delete: { method: 'DELETE', name: 'DELETE', tag: 'del request' },
} satisfies Record<string, Verb>;

interface ReadOptions {
  /** True when a missing record is normal. A 404 is then not logged as an error. */
  quiet404?: boolean;
  /** Adds the HTTP status to the error of a GET request. */
  preserveHttpStatus?: boolean;
}

export interface RequestOptions extends ReadOptions {
  body?: unknown;
  cancel?: Cancellation;
  /** Returns the whole response instead of its `ms_response` field. */
  rawAnswer?: boolean;
  headers?: Record<string, string>;
}

/**
 * Adds the current time as a query parameter, so that the browser doesn't return a cached response. Requests with an
 * idempotency key keep their address. Otherwise, the server wouldn't recognise a repeated request.
 */
function withCacheBusterUnlessIdempotent(address: string, headers: Record<string, string> = {}): string {
  const hasKey = ([name, value]: [string, string]) => name.toLowerCase() === 'idempotency-key' && value?.trim();
  return Object.entries(headers).some(hasKey) ? address : withCacheBuster(address);
}

function unwrap(data: unknown, rawAnswer = false): Result {
  const response = (data as { ms_response?: unknown } | null)?.ms_response;
  return rawAnswer ? data : (response ?? data);
}

/** Returns the response of a failed request. A timeout counts as a 504. */
function responseOf(failure: unknown): HttpResponse | null {
  if (failure instanceof HttpFailure) return failure.response;
  const message = (failure as Error | null)?.message ?? '';
  return /timeout/i.test(message) ? { status: 504, data: { error: 'Timeout error' } } : null;
}

const isCancelled = (failure: unknown) => (failure as Error | null)?.name === 'AbortError';

function logFailure(
  verb: Verb,
  address: string,
  failure: unknown,
  response: HttpResponse | null,
  quiet404 = false,
): void {
  const write = quiet404 && response?.status === 404 ? log.info : log.error;
  write((failure as Error)?.message);
  write(`[transactions ${verb.tag} catch]: `, redactQuery(address));
  if (response) log.logData(`[transactions ${verb.tag} catch response]: `, errorSummary(response));
}

/**
 * Throws the error of a failed request. For a GET request, returns undefined instead if `handleResponse` finds no error
 * in the response.
 */
function settleFailure(
  verb: Verb,
  path: string,
  failure: unknown,
  response: HttpResponse | null,
  sending: RequestOptions,
): Result {
  if (!response) {
    const message = (failure as Error | null)?.message || String(failure);
    throw new Error(message, { cause: failure });
  }
  const verdict = handleResponse(response);
  const isRead = verb.method === 'GET';
  if (isRead) showRateLimitNotice(path, verdict);
  if (verdict.error) throw !isRead || sending.preserveHttpStatus ? { ...verdict, status: response.status } : verdict;
  // A failed change must reject even if the server has sent no error message. The error includes the response, which
  // may describe invalid form fields.
  const said = typeof verdict === 'object' ? verdict : {};
  if (!isRead) throw { ...said, error: UNKNOWN_ERROR, errorType: 'UE', status: response.status };
  return undefined;
}

async function attempt(verb: Verb, path: string, token: Token, sending: RequestOptions): Promise<Result> {
  const requestId = Date.now();
  const base = `${urlScheme}://${currentDomain()}${path}`;
  const address = withCacheBusterUnlessIdempotent(base, sending.headers);
  log.info(`REQUEST ${verb.name} (id - ${requestId}) ${redactQuery(base)}`);
  const startedIn = sessionNumber();
  /**
   * Records whether the server has responded. Ignores responses that arrive after a sign-out, because the next user may
   * be at another company.
   */
  const note = (isThere: boolean) => sessionNumber() === startedIn && noteResponse(isThere);
  let response: HttpResponse;
  try {
    response = await sendHttp({
      method: verb.method,
      address,
      headers: { ...buildHeaders(token, verb.isMultipart), ...sending.headers },
      body: sending.body,
      timeoutMs: REQUEST_TIMEOUT_MS,
      cancel: sending.cancel,
    });
  } catch (failure) {
    const refused = responseOf(failure);
    if (!isCancelled(failure)) note(refused !== null && !isAway(refused));
    if (refused?.status === 401) {
      logResponse(verb.name, base, requestId, 401, 'auth expired — refreshing');
      throw failure;
    }
    logFailure(verb, address, failure, refused, sending.quiet404);
    const status = failure instanceof HttpFailure ? failure.response.status : undefined;
    logResponse(verb.name, base, requestId, status, (failure as Error)?.message || 'request failed');
    return settleFailure(verb, path, failure, refused, sending);
  }
  note(!isMaintenancePage(response.data));
  logResponse(verb.name, base, requestId, response.status);
  const verdict: Verdict = handleResponse(response);
  if (verdict.error) throw verdict;
  return unwrap(response.data, sending.rawAnswer);
}

async function request(verb: Verb, path: string, token: Token, sending: RequestOptions = {}): Promise<Result> {
  if (KV.isServerDown) {
    log.error('[transactions Server Down Return');
    // While the server is marked down, nothing is sent. A GET request returns undefined, so that the page keeps its old
    // data. All other requests reject, because their changes were not sent.
    if (verb.method === 'GET') return undefined;
    throw new Error('the server is down');
  }
  const refusal = verb.method === 'GET' ? activeRefusalHold(path, Date.now()) : null;
  if (refusal) {
    log.info(`[transactions] held by a 429, not sent: ${redactQuery(path)}`);
    throw refusal;
  }
  return withSessionRefresh(path, token, (current) => attempt(verb, path, current, sending));
}

/**
 * Sends requests to the signed-in tenant. Resolves to the unwrapped response, or rejects with a `TransactionError`.
 * While the server is marked down, nothing is sent: GET requests resolve to undefined and others reject.
 */
export const transactions = {
  getRequest: (path: string, token?: Token, cancel?: Cancellation, options: ReadOptions = {}) =>
    request(verbs.get, path, token, { cancel, ...options }),
  postRequest: (
    path: string,
    body: unknown,
    token?: Token,
    cancel?: Cancellation,
    rawAnswer = false,
    headers?: Record<string, string>,
  ) => request(verbs.post, path, token, { body, cancel, rawAnswer, headers }),
  postMultipartRequest: (
    path: string,
    form: FormData,
    token?: Token,
    cancel?: Cancellation,
    rawAnswer = false,
    headers?: Record<string, string>,
  ) => request(verbs.postMultipart, path, token, { body: form, cancel, rawAnswer, headers }),
  putRequest: (path: string, body: unknown, token?: Token) => request(verbs.put, path, token, { body }),
  putMultipartRequest: (path: string, form: FormData, token?: Token) =>
    request(verbs.putMultipart, path, token, { body: form }),
  patchRequest: (path: string, body: unknown, token?: Token, headers?: Record<string, string>) =>
    request(verbs.patch, path, token, { body, headers }),
  deleteRequest: (path: string, token?: Token) => request(verbs.delete, path, token),
};
