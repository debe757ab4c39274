const secretParameters = [
  '_token',
  '_secret',
  'session_id',
  'api_key',
  'request_token',
  '_morel_session_id',
  'token',
  'login_token',
  'webview_token',
];
const secretFields = ['SessionId', 'RefreshToken', 'password', 'access_token', 'refresh_token'];

/** Patterns of secrets and their replacements. `$1` keeps the text before the secret. */
const rules: ReadonlyArray<readonly [RegExp, string]> = [
  [/(bearer\s+)[\w.~+/-]{16,}=*/gi, '$1[REDACTED]'],
  [/eyJ[\w-]{8,}\.[\w-]{8,}\.[\w-]{4,}/g, '[REDACTED-JWT]'],
  [new RegExp(`([?&](?:${secretParameters.join('|')})=)[^&\\s"']+`, 'gi'), '$1[REDACTED]'],
  [new RegExp(`("?(?:${secretFields.join('|')})"?\\s*[:=]\\s*"?)[^\\s,"'}]{6,}`, 'gi'), '$1[REDACTED]'],
];

/** Removes sessions, tokens and passwords from logs and errors for a problem report. */
export const redactSecrets = (text: string): string =>
  rules.reduce((redacted, [secret, replacement]) => redacted.replace(secret, replacement), text);
