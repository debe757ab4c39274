import type { HeadersReceivedResponse, OnHeadersReceivedListenerDetails } from 'electron';
import { devOrigins } from './hostPaths';

/**
 * The pages are local files, so every request to the tenant is a cross-origin one, and the tenant's servers know nothing
 * of such pages. The host speaks for them: it answers the browser's preflight questions and allows our own pages to read
 * the answers. Any other page in the session stays bound by what its servers say. The wildcards can't open a session that
 * rests on cookies: a browser refuses them for requests with credentials, and ours carry bearer tokens.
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
      // The wildcard doesn't cover `Authorization`.
      'Access-Control-Allow-Headers': ['*, Authorization'],
      // The longest time that Chromium keeps an answer: each preflight costs a round trip.
      'Access-Control-Max-Age': ['7200'],
    },
  };
}

function allowedOriginFor({ frame, webContents }: OnHeadersReceivedListenerDetails): string | null {
  const page = frame?.url || webContents?.getURL();
  // A preflight may come without its page. This origin is what the shell calls a local page's, and no other's.
  if (!page) return 'file://';
  return page.startsWith('file:') || devOrigins().some((origin) => page.startsWith(`${origin}/`)) ? '*' : null;
}
