/*
 * Turns HTTP responses into verdicts, where an `error` field marks a failure, and reports how
 * requests ended. `transactions.ts` passes successful and failed responses alike through
 * `handleResponse`. It then hands the verdict of a failed GET to `showRateLimitNotice`, which
 * blocks the path after a 429 and may show a toast.
 */
import { isRecord } from '../../../common/isRecord';
import { recordNetworkError } from '../../foundation/errorCapture';
import { parseApiError } from '../../foundation/errors/parseApiError';
import { isLoggedOut } from '../../foundation/errors/sessionErrors';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { redactQuery } from '../../foundation/log/redactQuery';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { isMaintenancePage } from './isMaintenancePage';
import {
  HTTP_TOO_MANY_REQUESTS,
  holdAfterRefusal,
  type RateLimitError,
  REFUSED_BY_RATE_LIMIT,
  rateLimitNoticeDue,
  toRateLimitError,
} from './rateLimit';
import type { HttpResponse } from './sendHttp';

export type Verdict = Record<string, unknown> & { error?: unknown };

const NOTICE_MS = 8000;

/** Returns the payload of a response, or an object with an `error`. */
export function handleResponse({ status, headers, data }: HttpResponse): Verdict {
  // Must come before the status checks. This page has status 200, so its text would otherwise be
  // returned below as a successful response.
  if (isMaintenancePage(data)) return { ...parseApiError(504) };
  if (status === 401 || status === 504) return { ...parseApiError(status) };
  if (status === HTTP_TOO_MANY_REQUESTS) {
    return toRateLimitError({ headers, data }, translator.__('discovery_rate_limited'), Date.now());
  }
  // An empty body becomes `{}`, so that callers can read `error` without a null check. Text is
  // returned unchanged and so has no `error`, even if the status is 500. For a failed change,
  // `settleFailure` then adds one.
  if (!isRecord(data)) return (data || {}) as Verdict;
  if (data.ms_errors != null) return { ...parseApiError(data.ms_errors) };
  // An object with neither field is returned whole, so its own `error` field becomes the error of
  // the verdict.
  return (data.ms_success || (data.ms_response ?? data)) as Verdict;
}

const filledText = (value: unknown) => (typeof value === 'string' && value.trim() ? value : null);

/** Returns the parts of a failed response that may be logged. */
export function errorSummary({ status, data }: HttpResponse) {
  // For a body that isn't an object, only the status is logged. `{ error: 'expired' }` gives the
  // code "expired", while `{ error: { code: 7, message: 'Full' } }` gives the code 7 and the
  // message "Full".
  const body = isRecord(data) ? data : {};
  const error = isRecord(body.error) ? body.error : null;
  return {
    status: status ?? null,
    code: error ? (error.code ?? null) : filledText(body.error),
    message: filledText(error?.message) ?? filledText(body.message),
  };
}

/**
 * `requestId` must be the time at which the request started, because the duration is calculated
 * from it.
 */
export function logResponse(name: string, address: string, requestId: number, status?: number, note?: string): void {
  try {
    const outcome = status ?? 'FAILED no-status';
    const line = `RESPONSE ${Date.now() - requestId} ms  (id - ${requestId}) - ${name} ${outcome} ${redactQuery(address)}`;
    if (note) log.warn(`${line} — ${note}`);
    else log.info(line);
    if (note || (status ?? 0) >= 400) recordNetworkError(name, address, status, note);
  } catch {
    // An error in logging must not fail the request.
  }
}

/**
 * After a 429, blocks requests for the same data for as long as the server asks. Notifies the user at most every ten
 * minutes.
 */
export function showRateLimitNotice(path: string, verdict: Verdict): void {
  // `settleFailure` calls this just before it throws the verdict. An error from here would replace
  // that verdict.
  try {
    if (verdict.status !== HTTP_TOO_MANY_REQUESTS) return;
    // The path is blocked before the checks below, so the block applies even when no toast is
    // shown.
    if (!holdAfterRefusal(path, verdict as RateLimitError, Date.now())) return;
    if (verdict.refusedBy !== REFUSED_BY_RATE_LIMIT || isLoggedOut(lateBound.getStore().getState())) return;
    // `rateLimitNoticeDue` starts a new interval when it returns true, so it is called last.
    // Otherwise, a notice that isn't shown would suppress the next one.
    if (rateLimitNoticeDue(Date.now())) showToast('rate_limit_notice', 'warning', { autoClose: NOTICE_MS });
  } catch (failure) {
    log.warn('[transactions] rate limit notice', failure);
  }
}
