import type { HeadersReceivedResponse, OnHeadersReceivedListenerDetails } from 'electron';
import { devOrigins } from './hostPaths';

/**
 * Our pages are local files, so Chromium would block their requests to the tenant's servers. These headers allow such
 * requests. The wildcards are safe, because Chromium doesn't accept them for requests with cookies.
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
      // In seconds. This is the longest time for which Chromium stores the result of a preflight request.
      'Access-Control-Max-Age': ['7200'],
    },
  };
}

function allowedOriginFor({ frame, webContents }: OnHeadersReceivedListenerDetails): string | null {
  const page = frame?.url || webContents?.getURL();
  // It is unknown which page has sent this preflight request, so only local pages get access. Their origin is
  // `file://`.
  if (!page) return 'file://';
  return page.startsWith('file:') || devOrigins().some((origin) => page.startsWith(`${origin}/`)) ? '*' : null;
}
