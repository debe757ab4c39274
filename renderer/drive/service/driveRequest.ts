import { z } from 'zod';
import { isRecord } from '../../../common/isRecord';
import { UNKNOWN_ERROR } from '../../foundation/errors/parseApiError';
import { translator } from '../../foundation/text/translator';
import { answered } from '../../server/answered';
import { optionalFlag, readAnswer } from '../../server/apiSchemas/schemaParts';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isNotGiven } from '../../server/isNotGiven';
import { repeatUntilKnown } from '../../server/lostAnswers/sendUntilKnown';
import { type Method, sendRequest } from '../../server/sendRequest';
import type { TransactionError } from '../../server/transactions';
import { retryAfterMsOf } from '../../server/transport/rateLimit';

/** Why a request to the drive failed. */
export class DriveApiError extends Error {
  override readonly name = 'DriveApiError';

  /**
   * @param message for people
   * @param status of the answer; 0 when none is known
   * @param code the server's, or "request_failed"
   * @param retryAfterMs how long the server asks to wait; 0 when it doesn't
   * @param details the server's words about the failure, or the failure itself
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

  /** The person may not have it, or it is there no more: asking again won't help. */
  get isRefusal(): boolean {
    return isNotGiven(this);
  }

  /** What was asked about is there no more, or no longer for this person: asking again won't bring it back. */
  get isGone(): boolean {
    return this.isRefusal || this.status === 410;
  }
}

/** The answer to what only has to be acknowledged. */
export const driveOkSchema = z.looseObject({ ok: optionalFlag });
export type DriveOk = z.infer<typeof driveOkSchema>;

const recordOr = (value: unknown, other: Record<string, unknown> = {}) => (isRecord(value) ? value : other);
const textOr = <Other>(value: unknown, other: Other) => (typeof value === 'string' ? value : other);
/** Where the server gave no reason, the request layer names the kind of the failure instead: that is nothing to read. */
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

/** Adds the values to a path that are there. */
export function withQuery(path: string, values: Record<string, string | number | null | undefined>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(values)) {
    if (value !== null && value !== undefined && value !== '') query.append(name, String(value));
  }
  return `${path}?${query}`;
}

type DriveMethod = Lowercase<Method>;

/** Tells the server which client asks. */
const send = (token: Token, path: string, method: DriveMethod, body?: object) =>
  sendRequest(token, method, `${path}${path.includes('?') ? '&' : '?'}via=desktop`, { body, preserveHttpStatus: true });

export function checkDriveAnswer<Schema extends z.ZodType>(schema: Schema, answer: unknown): z.output<Schema> {
  const checked = readAnswer(schema, answer);
  if (checked.success) return checked.data;
  throw new DriveApiError(translator.__('drive_unexpected_response'), 502, 'invalid_response');
}

async function answerOf<Schema extends z.ZodType>(
  schema: Schema,
  ask: () => Promise<unknown>,
): Promise<z.output<Schema>> {
  try {
    return checkDriveAnswer(schema, answered(await ask()));
  } catch (failure) {
    throw toDriveApiError(failure);
  }
}

/** Asks the drive. Gives the checked answer, or rejects with a `DriveApiError` and nothing else. */
export const driveRequest = <Schema extends z.ZodType>(
  token: Token,
  path: string,
  schema: Schema,
  method: DriveMethod = 'get',
  body?: object,
): Promise<z.output<Schema>> => answerOf(schema, () => send(token, path, method, body));

const TAG = '[Drive]';

/** For a change that the server makes once, however often it is asked for: repeated after a lost answer. */
export const driveChange = <Schema extends z.ZodType>(
  token: Token,
  path: string,
  schema: Schema,
  method: 'post' | 'patch',
  body?: object,
): Promise<z.output<Schema>> =>
  answerOf(schema, () => repeatUntilKnown({ tag: TAG, send: () => send(token, path, method, body) }));

/** Deletes. What an earlier try has deleted, whose answer was lost, is deleted. */
export const driveDeletion = (token: Token, path: string): Promise<DriveOk> =>
  answerOf(driveOkSchema, async () => {
    const deletion = { tag: TAG, isDeletion: true, send: () => send(token, path, 'delete') };
    return (await repeatUntilKnown(deletion)) ?? {};
  });
