import { vi } from 'vitest';
import { transactions } from '../../server/transactions';

type Answer = (body: Record<string, unknown>) => unknown;

/**
 * Mocks the drive's server. `answers` is keyed by method and path, for example "post /downloads". `asked` lists the
 * requests in order.
 */
export function driveServer(answers: Record<string, Answer>) {
  const asked: string[] = [];
  const answer = async (method: string, address: string, body: object = {}) => {
    const { pathname } = new URL(address, 'https://acme.example');
    const name = `${method} ${pathname.replace(/^\/api\/v1(\/drive)?/, '')}`;
    asked.push(name);
    const given = answers[name];
    if (!given) throw { error: { code: 'not_found', message: 'Not here' }, status: 404 };
    return given(body as Record<string, unknown>);
  };
  vi.spyOn(transactions, 'getRequest').mockImplementation((address) => answer('get', address));
  vi.spyOn(transactions, 'postRequest').mockImplementation((address, body) => answer('post', address, body as object));
  vi.spyOn(transactions, 'patchRequest').mockImplementation((address, body) =>
    answer('patch', address, body as object),
  );
  vi.spyOn(transactions, 'deleteRequest').mockImplementation((address) => answer('delete', address));
  return { answers, asked };
}
