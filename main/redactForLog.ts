import { secretKeys } from '../common/secretKeys';

/**
 * Matches a secret key and its value, for example "token=abc". The key must begin after a separator, so that "mytoken"
 * doesn't match. Separators may be URL-encoded.
 */
const SECRET = new RegExp(
  `(^|[?&;\\s"'{,]|%3F|%26)(${secretKeys.join('|')})(=|%3D)((?:(?!%26)[^&#\\s"'\\\\<>;,}])+)`,
  'gi',
);
const WEB_TOKEN = /\beyJ[\w-]{5,}\.[\w-]{5,}\.[\w-]*/g;

/** Returns the text without secrets such as session tokens. For addresses, server responses and error messages. */
export function redactForLog(value: unknown): string {
  return String(value ?? '')
    .replace(SECRET, '$1$2$3[REDACTED]')
    .replace(WEB_TOKEN, '[REDACTED]');
}
