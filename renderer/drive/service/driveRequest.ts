import { z } from 'zod';
import { isRecord } from '../../../common/isRecord';
import { UNKNOWN_ERROR } from '../../foundation/errors/parseApiError';
import { translator } from '../../foundation/text/translator';
import { optionalFlag, safeParseResponse } from '../../server/apiSchemas/schemaParts';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { type Method, sendRequest } from '../../server/sendRequest';
import type { TransactionError } from '../../server/transactions';
import { retryAfterMsOf } from '../../server/transport/rateLimit';

/** Every failed request to the drive rejects with this error. */
export class DriveApiError extends Error {
  override readonly name = 'DriveApiError';

  /**
   * `message` is shown to the user. `status` is the HTTP status, or 0 without a response. `retryAfterMs` is the delay
   * that the server asks for, or 0.
   */
  constructor(
    message: string,
    readonly status = 0,
    readonly code = 'request_failed',
    readonly retryAfterMs = 0,
    readonly details: unknown = null,
  ) {
    super(message);
  }

  /** True when the item doesn't exist or the user has no access to it. A retry won't help. */
  get isRefusal(): boolean {
    return isMissingOrForbidden(this);
  }

  /** Like `isRefusal`, but also true for status 410: the server no longer has the item. */
  get isGone(): boolean {
    return this.isRefusal || this.status === 410;
  }
}

export const driveOkSchema = z.looseObject({ ok: optionalFlag });
export type DriveOk = z.infer<typeof driveOkSchema>;

const recordOr = (value: unknown, other: Record<string, unknown> = {}) => (isRecord(value) ? value : other);
const textOr = <Other>(value: unknown, other: Other) => (typeof value === 'string' ? value : other);
/** Returns the server's message. Null when `error` is only an error code. */
const spokenError = ({ error, errorType }: { error?: unknown; errorType?: unknown }) =>
  error === UNKNOWN_ERROR || error === errorType ? null : textOr(error, null);

export function toDriveApiError(failure: unknown): DriveApiError {
  if (failure instanceof DriveApiError) return failure;
  const thrown = (failure ?? {}) as TransactionError & { response?: { data?: unknown; status?: unknown } };
  const body = recordOr(thrown.response?.data);
  const inner = recordOr(thrown.error);
  const error = recordOr(body.error, inner);
  const message = textOr(body.error, null) ?? textOr(error.message, null) ?? spokenError(thrown);
  const status = Number(thrown.response?.status ?? thrown.status ?? 0) || 0;
  const code = textOr(error.code, textOr(body.code, 'request_failed'));
  const isBody = Boolean(thrown.response) || Object.keys(inner).length === 0;
  const details = isBody ? body : failure;
  return new DriveApiError(
    message || translator.__('drive_unreachable'),
    status,
    code,
    retryAfterMsOf(failure) ?? 0,
    details,
  );
}

/** Adds query parameters to a path. Empty ones are left out. */
export function withQuery(path: string, values: Record<string, string | number | null | undefined>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(values)) {
    if (value !== null && value !== undefined && value !== '') query.append(name, String(value));
  }
  return `${path}?${query}`;
}

type DriveMethod = Lowercase<Method>;

/** `via` tells the server which client sent the request. */
const send = (token: Token, path: string, method: DriveMethod, body?: object) =>
  sendRequest(token, method, `${path}${path.includes('?') ? '&' : '?'}via=desktop`, { body, preserveHttpStatus: true });

export function checkDriveResponse<Schema extends z.ZodType>(schema: Schema, response: unknown): z.output<Schema> {
  const checked = safeParseResponse(schema, response);
  if (checked.success) return checked.data;
  throw new DriveApiError(translator.__('drive_unexpected_response'), 502, 'invalid_response');
}

async function checkedResponse<Schema extends z.ZodType>(
  schema: Schema,
  ask: () => Promise<unknown>,
): Promise<z.output<Schema>> {
  try {
    return checkDriveResponse(schema, requireResponse(await ask()));
  } catch (failure) {
    throw toDriveApiError(failure);
  }
}

/** Sends a request and returns the checked response. Every failure rejects with a `DriveApiError`. */
export const driveRequest = <Schema extends z.ZodType>(
  token: Token,
  path: string,
  schema: Schema,
  method: DriveMethod = 'get',
  body?: object,
): Promise<z.output<Schema>> => checkedResponse(schema, () => send(token, path, method, body));

const TAG = '[Drive]';

/**
 * Sends a change, and repeats the request if the response is lost. Use it only if a repeated request does no harm,
 * because the server may already have made the change.
 */
export const driveChange = <Schema extends z.ZodType>(
  token: Token,
  path: string,
  schema: Schema,
  method: 'post' | 'patch',
  body?: object,
): Promise<z.output<Schema>> =>
  checkedResponse(schema, () => repeatUntilKnown({ tag: TAG, send: () => send(token, path, method, body) }));

/**
 * Sends a request to delete something. If the response is lost and a retry finds nothing to delete, the deletion has
 * succeeded.
 */
export const driveDeletion = (token: Token, path: string): Promise<DriveOk> =>
  checkedResponse(driveOkSchema, async () => {
    const deletion = { tag: TAG, isDeletion: true, send: () => send(token, path, 'delete') };
    return (await repeatUntilKnown(deletion)) ?? {};
  });
