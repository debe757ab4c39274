import type { HeadersReceivedResponse, OnHeadersReceivedListenerDetails } from 'electron';
import { devOrigins } from './hostPaths';

/**
 * Our pages are local files, so every request to the tenant's servers is cross-origin, and those servers don't allow
 * it. The host therefore answers the preflight requests itself and lets our own pages read the responses. Other pages
 * still depend on the headers of their servers. The wildcards don't expose sessions that use cookies: browsers reject
 * them for requests with credentials, and our requests use bearer tokens.
 */
export function withCrossOriginHeaders(details: OnHeadersReceivedListenerDetails): HeadersReceivedResponse {
  const allowedOrigin = /^https?:/i.test(details.url) ? allowedOriginFor(details) : null;
  if (!allowedOrigin) return {};
  const kept = Object.entries(details.responseHeaders ?? {}).filter(
    ([name]) => !name.toLowerCase().startsWith('access-control-'),
  );
  const responseHeaders = {
    ...Object.fromEntries(kept),
    'Access-Control-Allow-Origin': [allowedOrigin],
    'Access-Control-Expose-Headers': ['*'],
  };
  if (details.method !== 'OPTIONS') return { responseHeaders };
  return {
    statusLine: 'HTTP/1.1 204 No Content',
    responseHeaders: {
      ...responseHeaders,
      'Access-Control-Allow-Methods': ['GET, HEAD, POST, PUT, PATCH, DELETE'],
      // The wildcard doesn't include `Authorization`, so this header is listed too.
      'Access-Control-Allow-Headers': ['*, Authorization'],
      // Chromium stores the result of a preflight request for at most this many seconds. Each new preflight request
      // would delay a request of the page.
      'Access-Control-Max-Age': ['7200'],
    },
  };
}

function allowedOriginFor({ frame, webContents }: OnHeadersReceivedListenerDetails): string | null {
  const page = frame?.url || webContents?.getURL();
  // Some preflight requests don't name their page. "file://" allows only local pages, so no other page gets access.
  if (!page) return 'file://';
  return page.startsWith('file:') || devOrigins().some((origin) => page.startsWith(`${origin}/`)) ? '*' : null;
}
