// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { currentEditionKey, type Edition, editions } from '../../../common/editions';
import { selectNotice } from '../../foundation/dialogs/confirmDialogSlice';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { logout } from '../actions/signOut';
import { authSliceActions } from '../authSlice';
import { LoginPage } from './LoginPage';

/**
 * Vitest moves `vi.mock` above the imports, so its factory can only use a variable that
 * `vi.hoisted` has created before them. The tests give `Steps` their own implementation to observe
 * how the page renders it.
 */
const { Steps } = vi.hoisted(() => ({ Steps: vi.fn() }));
vi.mock('../../discovery/DiscoveryContainer', () => ({ DiscoveryContainer: Steps }));

async function openPage(): Promise<void> {
  const root = createRoot(document.createElement('div'));
  // Registered before the first render, so that the page is also removed when a test fails.
  // Otherwise it would keep reacting to the store that all tests here share.
  onTestFinished(() => act(() => root.unmount()));
  await act(async () =>
    root.render(
      <Provider store={store}>
        <LoginPage />
      </Provider>,
    ),
  );
}

beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  localStorage.clear();
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  lateBound.setTarnisRealtimeActions({ teardown: () => ({ type: 'teardown' }) } as never);
  store.dispatch({ type: 'navigation/resetStates' });
});

// The two cases take different paths in the page: `openSignIn` shows the message when the page
// opens later, `finishSignOut` when it is already open.
it.each(['before the page was opened', 'while the page was open'])(
  'the sign-in page shows the message of a sign-out that happened %s',
  async (when) => {
    if (when === 'while the page was open') await openPage();
    await act(async () => {
      store.dispatch(authSliceActions.loginSuccess());
      store.dispatch(logout(true));
      // Set after the dispatch but in the same `act` callback. The effects of the page run when
      // the callback is done, so they find the message.
      KV.showAlert = 'This device was wiped.';
    });
    if (when === 'before the page was opened') await openPage();
    expect(selectNotice(store.getState())?.message).toBe('This device was wiped.');
    expect(store.getState().auth).toMatchObject({ isLoggedIn: false, logoutInProgress: false });
  },
);

it('starts the sign-in steps again when the user cancels the two-factor check', async () => {
  const begin = vi.fn();
  Steps.mockImplementation(() => {
    // React calls a state initializer once per mount, so `begin` counts mounts: one when the page
    // opens, and a second after the sign-out has removed and restored the steps.
    useState(begin);
    return null;
  });
  await openPage();
  await act(async () => void store.dispatch(logout()));
  expect(begin).toHaveBeenCalledTimes(2);
});

it('deletes the stored data of the last user when the sign-in page opens', async () => {
  localStorage.setItem('apicache', '{"getme":{"id":7}}');
  localStorage.setItem('peopleById', '{"7":{"id":7,"name":"Ann"}}');
  // Makes the store read the entry written above. The check for size 1 proves that there is
  // something to delete.
  store.dispatch({ type: 'navigation/resetStates' });
  expect(store.getState().peopleData.peopleById.size).toBe(1);
  await openPage();
  expect(store.getState().peopleData.peopleById.size).toBe(0);
  expect(localStorage.getItem('apicache')).toBeNull();
});

it.each([
  ['', 'edition.example'],
  ['own.example', 'own.example'],
])(
  'an edition of the app for a single company opens the sign-in of this company, unless another company is stored: "%s"',
  async (stored, expected) => {
    const edition = editions[currentEditionKey] as Edition;
    edition.url = 'edition.example';
    onTestFinished(() => {
      edition.url = '';
    });
    AppNav.Set('domain', stored);
    let first: string | undefined;
    Steps.mockImplementation(() => {
      // `??=` keeps the domain of the first render. An address stored only later, in an effect,
      // would fail the test.
      first ??= AppNav.Get().Domain;
      return null;
    });
    await openPage();
    expect(first).toBe(expected);
  },
);
