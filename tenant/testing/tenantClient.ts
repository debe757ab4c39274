/*
 * Sends requests to the mock server and returns the status, headers and decoded body. `requester`
 * binds an address and an optional token to a sending function. `signInTo` logs in through one
 * without a token, then returns a second one that carries the access token from the answer.
 */
import type { Tenant, TenantAccount } from '../startTenant';

export interface TestResponse {
  status: number;
  headers: Headers;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into answers of every shape
  body: any;
}

export type Send = (line: string, body?: unknown, headers?: Record<string, string>) => Promise<TestResponse>;

/** Returns a function that sends JSON requests to the mock server, for example "POST /path". */
export const requester =
  (address: string, token = ''): Send =>
  async (line, body, headers = {}) => {
    // Splits at spaces, so "POST /path" gives "POST" and "/path". The path itself can't contain a
    // space, because the rest would be dropped.
    const [method, path] = line.split(' ');
    // `fetch` must set the content type of a form itself, because only it knows the multipart
    // boundary.
    const isForm = body instanceof FormData;
    const response = await fetch(`${address}${path}`, {
      method,
      redirect: 'manual',
      headers: {
        ...(body === undefined || isForm ? {} : { 'content-type': 'application/json' }),
        ...(token ? { authorization: `Bearer ${token}` } : {}),
        ...headers,
      },
      body: body === undefined || isForm ? (body as FormData | undefined) : JSON.stringify(body),
    });
    const text = await response.text();
    // Other answers stay text, since `JSON.parse` would throw on an empty body, for example.
    const isJson = response.headers.get('content-type')?.startsWith('application/json');
    return { status: response.status, headers: response.headers, body: isJson ? JSON.parse(text) : text };
  };

export async function signInTo(tenant: Tenant, account: TenantAccount | undefined = tenant.accounts[0]): Promise<Send> {
  const { email, password } = account ?? {};
  const { body } = await requester(tenant.address)('POST /api/v1/auth/login', { email, password });
  return requester(tenant.address, body.access_token);
}
