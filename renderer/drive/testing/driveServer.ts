/*
 * Replaces the four request methods with spies that share one responder, which records each
 * request, looks up its handler and returns the handler's result.
 */
import { vi } from 'vitest';
import { transactions } from '../../server/transactions';

type Handler = (body: Record<string, unknown>) => unknown;

/**
 * Mocks the drive's server. `handlers` is keyed by method and path, for example "post /downloads". `asked` lists the
 * requests in order.
 */
export function driveServer(handlers: Record<string, Handler>) {
  const asked: string[] = [];
  const respond = async (method: string, address: string, body: object = {}) => {
    const { pathname } = new URL(address, 'https://acme.example');
    // Drops the query and the API prefix: a get of "/api/v1/drive/items?page=2" becomes "get
    // /items".
    const name = `${method} ${pathname.replace(/^\/api\/v1(\/drive)?/, '')}`;
    asked.push(name);
    // The lookup happens per request, so a test can swap an entry of `handlers` at any time. A
    // request without a handler is still recorded, then fails with 404.
    const given = handlers[name];
    if (!given) throw { error: { code: 'not_found', message: 'Not here' }, status: 404 };
    return given(body as Record<string, unknown>);
  };
  vi.spyOn(transactions, 'getRequest').mockImplementation((address) => respond('get', address));
  vi.spyOn(transactions, 'postRequest').mockImplementation((address, body) => respond('post', address, body as object));
  vi.spyOn(transactions, 'patchRequest').mockImplementation((address, body) =>
    respond('patch', address, body as object),
  );
  vi.spyOn(transactions, 'deleteRequest').mockImplementation((address) => respond('delete', address));
  return { handlers, asked };
}
