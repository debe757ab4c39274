/*
 * Runs mayHave against three kinds of page and compares the granted permissions with an exact
 * list. The page objects are empty because only their identity counts: allowCalls registers one of
 * them before the cases run.
 */
import { expect, it, vi } from 'vitest';
import { allowCalls, mayHave } from './answerPermissionRequests';

vi.mock('electron', () => import('../testing/fakeElectron'));

const signIn = {} as Electron.WebContents;
const call = {} as Electron.WebContents;
allowCalls(call);

it.each([
  [
    'our own pages',
    signIn,
    'file:///app/dist/app.html',
    ['media', 'clipboard-read', 'display-capture', 'notifications'],
  ],
  ['a call', call, 'https://acme.example/call/5', ['media', 'display-capture']],
  ['a sign-in page', signIn, 'https://id.example/', []],
])('%s gets what it needs', (_kind, page, address, granted) => {
  // The last two names are in neither permission set, so no row may list them.
  const asked = ['media', 'clipboard-read', 'display-capture', 'notifications', 'geolocation', 'openExternal'];
  expect(asked.filter((permission) => mayHave(permission, page, address))).toEqual(granted);
});
