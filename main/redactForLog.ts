import { secretKeys } from '../common/secretKeys';

/** A key counts only where one can begin; its value ends at the next separator, written plainly or encoded. */
const SECRET = new RegExp(
  `(^|[?&;\\s"'{,]|%3F|%26)(${secretKeys.join('|')})(=|%3D)((?:(?!%26)[^&#\\s"'\\\\<>;,}])+)`,
  'gi',
);
const WEB_TOKEN = /\beyJ[\w-]{5,}\.[\w-]{5,}\.[\w-]*/g;

/** Any text without the secrets that it may carry: addresses, server texts, error messages. */
export function redactForLog(value: unknown): string {
  return String(value ?? '')
    .replace(SECRET, '$1$2$3[REDACTED]')
    .replace(WEB_TOKEN, '[REDACTED]');
}
