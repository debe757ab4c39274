export function buildHeaders(token?: string | null, isMultipart = false): Record<string, string> {
  return {
    Accept: 'application/json',
    // For a form, the browser sets the content type, because only the browser knows the boundary between the parts.
    ...(isMultipart ? {} : { 'Content-Type': 'application/json' }),
    ...(token ? { Authorization: `Bearer ${token}` } : {}),
  };
}

/**
 * Returns the headers for callers that use `fetch` directly. With an empty `type`, the browser sets the content type.
 */
export function fetchHeaders(token?: string | null, type = 'application/json'): Headers {
  const headers = new Headers(buildHeaders(token, true));
  if (type) headers.set('Content-Type', type);
  return headers;
}
