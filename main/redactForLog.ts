import { secretKeys } from '../common/secretKeys';

/**
 * Matches a secret with its name, for example "token=abc", but not "mytoken=abc". The separator before the name may be
 * URL-encoded.
 */
const SECRET = new RegExp(
  `(^|[?&;\\s"'{,]|%3F|%26)(${secretKeys.join('|')})(=|%3D)((?:(?!%26)[^&#\\s"'\\\\<>;,}])+)`,
  'gi',
);
const WEB_TOKEN = /\beyJ[\w-]{5,}\.[\w-]{5,}\.[\w-]*/g;

/** Removes secrets such as session tokens from a text, so that it can be logged. */
export function redactForLog(value: unknown): string {
  return String(value ?? '')
    .replace(SECRET, '$1$2$3[REDACTED]')
    .replace(WEB_TOKEN, '[REDACTED]');
}
