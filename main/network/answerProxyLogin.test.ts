import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, vi } from 'vitest';
import { inPage, openPage, provideWindows } from '../../desktop/windows/fixtures/testWindows';
import { answerProxyLogin } from './answerProxyLogin';

vi.mock('electron', () => import('../../desktop'));
provideWindows();

it('gives the browser the proxy’s password', async () => {
  const visits: string[] = [];
  const proxy = createServer(({ url, headers }, response) => {
    const login = atob((headers['proxy-authorization'] ?? '').replace('Basic ', ''));
    if (url?.includes('company')) visits.push(`${url} ${login}`);
    const isKnown = login === 'ann:100%' && !url?.endsWith('refused');
    response.writeHead(isKnown ? 200 : 407, {
      'access-control-allow-origin': '*',
      ...(!isKnown && { 'proxy-authenticate': 'Basic realm="x"' }),
    });
    response.end('inside');
  }).listen(0, '127.0.0.1');
  await vi.waitFor(() => expect(proxy.listening).toBe(true));
  vi.stubEnv('http_proxy', `http://ann:100%@127.0.0.1:${(proxy.address() as AddressInfo).port}`);
  answerProxyLogin();

  const window = await openPage();
  const read = (name: string) =>
    inPage(window, `fetch('http://company.example/${name}').then((answer) => answer.text())`);
  expect(await read('a')).toBe('inside');
  expect(visits).toEqual(['http://company.example/a ', 'http://company.example/a ann:100%']);
  // A proxy that refuses the password all the same isn't told it for ever: the browser asks the person.
  const refusals = () => visits.filter((visit) => visit.includes('refused')).length;
  void read('refused').catch(() => {});
  await vi.waitFor(() => expect(refusals()).toBe(2));
  expect(await read('b')).toBe('inside');
  expect(refusals()).toBe(2);
  proxy.closeAllConnections();
  proxy.close();
});
