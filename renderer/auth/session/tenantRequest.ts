import { urlScheme } from '../../foundation/identity/appIdentity';
import { fetchHeaders } from '../../server/transport/requestHeaders';

const LONGEST_ANSWER_MS = 20_000;

/** For requests outside the request layer: people wait for them at a page that does nothing else meanwhile. */
export const answerLimit = (): AbortSignal => AbortSignal.timeout(LONGEST_ANSWER_MS);

export interface TenantAnswer {
  ok: boolean;
  status: number;
  headers: Headers;
  /** An unreadable body counts as empty. */
  body: Record<string, unknown>;
}

interface Request {
  method?: 'GET' | 'POST';
  token?: string | null;
  body?: unknown;
}

/** Asks a tenant that nobody is signed in to yet, so without the request layer. Throws when no answer comes. */
export async function tenantRequest(domain: string, path: string, request: Request): Promise<TenantAnswer> {
  const { method = 'POST', token, body } = request;
  const answer = await fetch(`${urlScheme}://${domain}${path}`, {
    method,
    headers: fetchHeaders(token),
    signal: answerLimit(),
    // In a browser tab it is the site's, and may speak for somebody else than the token.
    credentials: 'omit',
    ...(method === 'POST' ? { body: JSON.stringify(body ?? {}) } : {}),
  });
  const parsed: unknown = await answer.json().catch(() => null);
  const isRecord = typeof parsed === 'object' && parsed !== null;
  return {
    ok: answer.ok,
    status: answer.status,
    headers: answer.headers,
    body: isRecord ? (parsed as Record<string, unknown>) : {},
  };
}
