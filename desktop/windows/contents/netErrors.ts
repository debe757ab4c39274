/**
 * Translates Chromium's names for network errors into numeric codes. `loadError` first brings a
 * name into the spelling of this table's keys, then returns it together with its code.
 */
const codes: Record<string, number> = {
  ERR_FAILED: -2,
  ERR_ABORTED: -3,
  ERR_INVALID_ARGUMENT: -4,
  ERR_FILE_NOT_FOUND: -6,
  ERR_TIMED_OUT: -7,
  ERR_ACCESS_DENIED: -10,
  ERR_BLOCKED_BY_CLIENT: -20,
  ERR_NETWORK_CHANGED: -21,
  ERR_BLOCKED_BY_RESPONSE: -27,
  ERR_CONNECTION_CLOSED: -100,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_CONNECTION_ABORTED: -103,
  ERR_CONNECTION_FAILED: -104,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_SSL_PROTOCOL_ERROR: -107,
  ERR_ADDRESS_INVALID: -108,
  ERR_ADDRESS_UNREACHABLE: -109,
  ERR_CONNECTION_TIMED_OUT: -118,
  ERR_PROXY_CONNECTION_FAILED: -130,
  ERR_CERT_COMMON_NAME_INVALID: -200,
  ERR_CERT_DATE_INVALID: -201,
  ERR_CERT_AUTHORITY_INVALID: -202,
  ERR_INVALID_URL: -300,
  ERR_DISALLOWED_URL_SCHEME: -301,
  ERR_UNKNOWN_URL_SCHEME: -302,
  ERR_TOO_MANY_REDIRECTS: -310,
  ERR_UNSAFE_PORT: -312,
  ERR_INVALID_RESPONSE: -320,
  ERR_EMPTY_RESPONSE: -324,
};

/**
 * Must stay equal to the table's `ERR_ABORTED`.
 */
export const ABORTED = -3;

export interface LoadError {
  code: number;
  description: string;
}

/**
 * Returns the error for a name that Chromium has reported. Chromium spells such names in two ways, for example
 * "net::ERR_NAME_NOT_RESOLVED" and "NameNotResolved".
 */
export function loadError(text: string): LoadError {
  // Each capital gets an underscore in front, including the first, which separates it from `ERR`:
  // "TimedOut" becomes "_Timed_Out" and then "ERR_TIMED_OUT".
  const name = text.startsWith('net::') ? text.slice(5) : `ERR${text.replace(/[A-Z]/g, '_$&').toUpperCase()}`;
  // A name that isn't in the table gets the code of `ERR_FAILED`, but keeps its own name as the
  // description.
  return { code: codes[name] ?? -2, description: name };
}
