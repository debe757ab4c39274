import type { ServerRefusal } from './records';
import { filledTextOrNull, isPayload, nonBlankOrNull } from './valueRules';

/** What the server said when it refused a request; callers have words of their own for null. */
export function toServerRefusal(failure: unknown): ServerRefusal {
  const error = isPayload(failure) ? failure.error : null;
  if (!isPayload(error)) return { code: null, message: nonBlankOrNull(error) };
  return { code: typeof error.code === 'string' ? error.code : null, message: nonBlankOrNull(error.message) };
}

/** A few words about a failure, for the log. */
export function describeFailure(failure: unknown): string {
  const { code } = toServerRefusal(failure);
  if (code) return code;
  if (failure instanceof Error) {
    return failure.name && failure.name !== 'Error' ? `${failure.name}: ${failure.message}` : failure.message;
  }
  if (!isPayload(failure)) return 'failed';
  if (typeof failure.status === 'number') return `status ${failure.status}`;
  return filledTextOrNull(failure.errorType) ?? 'failed';
}
