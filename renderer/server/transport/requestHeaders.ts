export function buildHeaders(token?: string | null, isMultipart = false): Record<string, string> {
  return {
    Accept: 'application/json',
    // A form's type carries its boundary, which the HTTP client sets.
    ...(isMultipart ? {} : { 'Content-Type': 'application/json' }),
    ...(token ? { Authorization: `Bearer ${token}` } : {}),
  };
}

/** For services that fetch by themselves. */
export function fetchHeaders(token?: string | null): Headers {
  return new Headers(buildHeaders(token));
}
