export function buildHeaders(token?: string | null, isMultipart = false): Record<string, string> {
  return {
    Accept: 'application/json',
    // A form's type carries its boundary, which the HTTP client sets.
    ...(isMultipart ? {} : { 'Content-Type': 'application/json' }),
    ...(token ? { Authorization: `Bearer ${token}` } : {}),
  };
}

/** For services that fetch by themselves. Without a type the browser tells its own. */
export function fetchHeaders(token?: string | null, type = 'application/json'): Headers {
  const headers = new Headers(buildHeaders(token, true));
  if (type) headers.set('Content-Type', type);
  return headers;
}
