import { urlScheme } from '../../foundation/identity/appIdentity';
import { fetchHeaders } from '../../server/transport/requestHeaders';

const RESPONSE_TIMEOUT_MS = 20_000;

/** Time limit for the requests of the sign-in and the sign-out. Without it, the user could wait forever. */
export const responseTimeout = (): AbortSignal => AbortSignal.timeout(RESPONSE_TIMEOUT_MS);

export interface TenantResponse {
  ok: boolean;
  status: number;
  headers: Headers;
  /** Empty when the response is not valid JSON. */
  body: Record<string, unknown>;
}

interface Request {
  method?: 'GET' | 'POST';
  token?: string | null;
  body?: unknown;
}

/**
 * Sends a request to a company's server. Unlike the requests of `transactions`, this also works while nobody is signed
 * in. Throws when there is no response.
 */
export async function tenantRequest(domain: string, path: string, request: Request): Promise<TenantResponse> {
  const { method = 'POST', token, body } = request;
  const response = await fetch(`${urlScheme}://${domain}${path}`, {
    method,
    headers: fetchHeaders(token),
    signal: responseTimeout(),
    // Sends no cookies. In a browser tab, cookies belong to the company's website and can identify another user than
    // the token.
    credentials: 'omit',
    ...(method === 'POST' ? { body: JSON.stringify(body ?? {}) } : {}),
  });
  const parsed: unknown = await response.json().catch(() => null);
  const isRecord = typeof parsed === 'object' && parsed !== null;
  return {
    ok: response.ok,
    status: response.status,
    headers: response.headers,
    body: isRecord ? (parsed as Record<string, unknown>) : {},
  };
}
