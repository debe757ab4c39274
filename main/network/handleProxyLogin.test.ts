import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, vi } from 'vitest';
import { app } from '../../desktop/app/app';
import { inPage, openPage, setUpTestWindows } from '../../desktop/windows/fixtures/testWindows';
import { handleProxyLogin } from './handleProxyLogin';

vi.mock('electron', () => import('../../desktop'));
setUpTestWindows();

it('Chromium gets the proxy’s password from the host', async () => {
  const visits: string[] = [];
  const proxy = createServer(({ method, url, headers }, response) => {
    const login = atob((headers['proxy-authorization'] ?? '').replace('Basic ', ''));
    if (url?.includes('company')) visits.push(`${method} ${login}`);
    const isKnown = login === 'ann:100%';
    response.writeHead(isKnown ? 200 : 407, {
      'access-control-allow-origin': '*',
      'access-control-allow-headers': '*',
      ...(!isKnown && { 'proxy-authenticate': 'Basic realm="x"' }),
    });
    response.end('inside');
  }).listen(0, '127.0.0.1');
  await vi.waitFor(() => expect(proxy.listening).toBe(true));
  const { port } = proxy.address() as AddressInfo;
  vi.stubEnv('http_proxy', `http://ann:100%@127.0.0.1:${port}`);
  handleProxyLogin();

  // Because of this header, Chromium first sends an OPTIONS request, which asks the server whether the header is
  // allowed.
  const request = `fetch('http://company.example/', { headers: { 'x-own': '1' } }).then((response) => response.text())`;
  expect(await inPage(await openPage(), request)).toBe('inside');
  expect(visits).toEqual(['OPTIONS ann:100%', 'GET ann:100%']);

  // A proxy that asks for the password again has rejected it. The host must not send it again, because this would go on
  // forever.
  const sendLogin = vi.fn();
  const details = { isProxy: true, host: '127.0.0.1', port };
  const ask = () => app.emit('login', { preventDefault() {} }, null, { url: 'http://a.example/' }, details, sendLogin);
  ask();
  ask();
  expect(sendLogin.mock.calls).toEqual([['ann', '100%']]);
  // If Chromium's network process has crashed, the new process doesn't know the password and asks again.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  ask();
  expect(sendLogin).toHaveBeenCalledTimes(2);
  proxy.closeAllConnections();
  proxy.close();
});
