// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, it, vi } from 'vitest';
import { goToSite } from '../../auth/session/goToSite';
import { KV } from '../../foundation/KV';
import { signInWithSiteSession } from './signInWithSiteSession';

vi.mock('../../foundation/identity/buildKind', () => ({ isDesktopBuild: false }));
vi.mock('../../foundation/identity/appIdentity', async (real) => ({ ...(await real<object>()), hasOwnSignIn: false }));
vi.mock('../../auth/session/goToSite', () => ({ goToSite: vi.fn() }));

beforeEach(() => {
  KV.AppConf = undefined;
  vi.mocked(goToSite).mockClear();
  vi.stubGlobal('opener', { location, _the_morel: 'token', current_user_id: 7 });
});

it.each([
  // Each row: the title, the kind of navigation, the last user of the tab, the user stored in the browser, and whether
  // the tab takes over the site's session.
  ['returns to the site if it is reloaded after another user has signed in there', 'reload', '8', '8', false],
  [
    'returns to the site if it is reloaded after another user has opened the chat in this browser',
    'reload',
    '7',
    '8',
    false,
  ],
  ['takes over the site’s session if it is reloaded by the same user', 'reload', '7', '7', true],
  [
    'takes over the site’s session when the site opens it, even if another user has used the tab before',
    'navigate',
    '8',
    '8',
    true,
  ],
])('a browser tab %s', (_what, type, last, inUse, isTaken) => {
  Object.assign(performance, { getEntriesByType: () => [{ type }] });
  sessionStorage.setItem('tabPerson', last);
  localStorage.setItem('UserID', inUse);
  expect(signInWithSiteSession()).toBe(isTaken);
  expect(goToSite).toHaveBeenCalledTimes(isTaken ? 0 : 1);
  // If the tab doesn't take over the site's session, the stored user must stay, because another tab may be using it.
  expect(localStorage.getItem('UserID')).toBe(isTaken ? '7' : inUse);
});
