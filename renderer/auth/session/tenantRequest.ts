import { urlScheme } from '../../foundation/identity/appIdentity';
import { fetchHeaders } from '../../server/transport/requestHeaders';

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
  signal?: AbortSignal;
}

/** Asks a tenant that nobody is signed in to yet, so without the request layer. Throws when no answer comes. */
export async function tenantRequest(domain: string, path: string, request: Request): Promise<TenantAnswer> {
  const { method = 'POST', token, body, signal } = request;
  const answer = await fetch(`${urlScheme}://${domain}${path}`, {
    method,
    headers: fetchHeaders(token),
    signal,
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
