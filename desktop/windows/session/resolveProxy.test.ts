import { afterEach, expect, test, vi } from 'vitest';
import { resolveProxy } from './resolveProxy';

afterEach(() => vi.unstubAllEnvs());

test.each([
  ['https://chat.company.example/a', 'PROXY proxy.example:3128'],
  ['wss://chat.company.example/a', 'PROXY proxy.example:3128'],
  ['http://chat.company.example/a', 'HTTPS safe.example:443'],
  ['https://localhost:8443/', 'DIRECT'],
  ['https://acme.localhost:8443/', 'DIRECT'],
  ['https://127.0.0.1/', 'DIRECT'],
  ['https://[::1]/', 'DIRECT'],
  ['https://wiki.inside.example/', 'DIRECT'],
  ['https://inside.example/', 'DIRECT'],
  ['https://notinside.example/', 'PROXY proxy.example:3128'],
  ['https://10.20.30.40/', 'DIRECT'],
  ['https://11.20.30.40/', 'PROXY proxy.example:3128'],
  ['https://build.example:8080/', 'DIRECT'],
  ['https://build.example/', 'PROXY proxy.example:3128'],
])('the proxy for %s is %s', (address, expected) => {
  vi.stubEnv('https_proxy', 'http://ann:secret@proxy.example:3128');
  vi.stubEnv('HTTP_PROXY', 'https://safe.example');
  vi.stubEnv('no_proxy', '.inside.example, 10.0.0.0/8,build.example:8080');
  expect(resolveProxy(address)).toBe(expected);
});

test('connects directly if the environment contains no proxy', () => {
  for (const name of ['https_proxy', 'HTTPS_PROXY']) vi.stubEnv(name, '');
  expect(resolveProxy('https://chat.company.example/')).toBe('DIRECT');
});
