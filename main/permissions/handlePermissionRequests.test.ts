/*
 * Checks which permissions a page gets, depending on both its registration as a call and its
 * current address. The page objects are empty because only their identity matters.
 */
import { expect, it, vi } from 'vitest';
import { setTenantOrigin } from '../links/navigationGuard';
import { allowCalls, isPermissionAllowed } from './handlePermissionRequests';

vi.mock('electron', () => import('../testing/fakeElectron'));

const signIn = {} as Electron.WebContents;
const call = {} as Electron.WebContents;
allowCalls(call);
// The tenant's site must be known before the cases run. The call and the page that has navigated
// away use the same registered object, so only the address separates them.
setTenantOrigin('https://acme.example');

it.each([
  [
    'the main page',
    signIn,
    'file:///app/dist/app.html',
    ['media', 'clipboard-read', 'display-capture', 'notifications'],
  ],
  ['a call', call, 'https://acme.example/call/5', ['media', 'display-capture']],
  ['a call page that has navigated to another site', call, 'https://evil.example/call/5', []],
  ['a sign-in page', signIn, 'https://id.example/', []],
])('%s gets only the permissions that it needs', (_kind, page, address, granted) => {
  const asked = ['media', 'clipboard-read', 'display-capture', 'notifications', 'geolocation', 'openExternal'];
  expect(asked.filter((permission) => isPermissionAllowed(permission, page, address))).toEqual(granted);
});
