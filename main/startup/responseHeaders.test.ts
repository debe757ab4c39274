/*
 * Checks which response headers pages receive by calling `policyModeFor` and `withSecurityHeaders`
 * directly, without a session or a window. `responseFor` supplies the response, and the address of
 * the requesting page decides how its headers change. The first group covers the content-security
 * policy, the second the headers for cross-origin access. The tests share one production policy,
 * which is built once.
 */
import type { OnHeadersReceivedListenerDetails } from 'electron';
import { describe, expect, it, vi } from 'vitest';
import { contentSecurityPolicy, policyModeFor, withSecurityHeaders } from './contentSecurityPolicy';

vi.mock('electron', () => import('../testing/fakeElectron'));

const policy = contentSecurityPolicy('production');
const tenant = 'https://acme.example/api/rooms';

/**
 * Without `page`, the details have no `frame` at all. `details` is spread last, so a given
 * `responseHeaders` replaces the default headers as a whole.
 */
function responseFor(details: Partial<OnHeadersReceivedListenerDetails>, page?: string) {
  return withSecurityHeaders(
    {
      url: tenant,
      method: 'GET',
      responseHeaders: { 'X-Total': ['3'] },
      ...(page && { frame: { url: page } }),
      ...details,
    } as OnHeadersReceivedListenerDetails,
    policy,
  );
}

describe('how pages get a content-security policy', () => {
  // The `_zozuriPanel` folder counts only in the path: the same text after a question mark still
  // gives "enforce".
  it.each([
    ['file:///opt/app/dist/app.html', 'enforce'],
    ['http://127.0.0.1:5173/app.html', 'report'],
    ['https://localhost/', 'report'],
    [tenant, 'none'],
    ['file:///opt/app/src/_zozuriPanel/index.html', 'none'],
    ['file:///opt/app/dist/app.html?/_zozuriPanel/', 'enforce'],
    [undefined, 'none'],
  ])('for the page %s, the content-security policy has the mode "%s"', (address, mode) => {
    expect(policyModeFor(address)).toBe(mode);
  });

  it('our own pages get a content-security policy, and keep their other response headers', () => {
    expect(responseFor({ url: 'file:///app.html' }, 'file:///app.html').responseHeaders).toEqual({
      'X-Total': ['3'],
      'Content-Security-Policy': [policy],
    });
  });

  it('the content-security policy lets only QA builds show the QA dashboard in a frame', () => {
    const frames = "; frame-src 'self' http://127.0.0.1:3000 http://localhost:3000";
    expect([policy.includes('frame-src'), contentSecurityPolicy('qa')]).toEqual([false, policy + frames]);
  });
});

describe('which pages can read cross-origin responses', () => {
  const ownPage = 'file:///opt/app/dist/app.html#/chats';

  it('our own pages can read every response, even if the server does not allow it', () => {
    // The server's header is in lower case on purpose. It must be replaced despite the different
    // spelling, because a browser rejects a response with two allowed origins.
    const sent = { 'X-Total': ['3'], 'access-control-allow-origin': ['https://acme.example'] };
    expect(responseFor({ responseHeaders: sent }, ownPage)).toEqual({
      responseHeaders: {
        'X-Total': ['3'],
        'Access-Control-Allow-Origin': ['*'],
        'Access-Control-Expose-Headers': ['*'],
      },
    });
  });

  it('our own pages can send requests with a bearer token, even if the server rejects the preflight request', () => {
    // `Authorization` is named beside the asterisk because the wildcard doesn't cover that header.
    // The status 405 must become 204, since a preflight request succeeds only with a 2xx status.
    const preflight = responseFor({ method: 'OPTIONS', statusCode: 405 }, ownPage);
    expect(preflight.statusLine).toBe('HTTP/1.1 204 No Content');
    expect(preflight.responseHeaders?.['Access-Control-Allow-Headers']).toEqual(['*, Authorization']);
  });

  it('external pages can read a response only if the server allows it', () => {
    expect(responseFor({ method: 'OPTIONS' }, 'https://calls.example/room')).toEqual({});
    expect(responseFor({ method: 'OPTIONS' }).responseHeaders).toMatchObject({
      'Access-Control-Allow-Origin': ['file://'],
    });
  });
});
