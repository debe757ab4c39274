// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { selectQuestion } from '../../foundation/dialogs/confirmDialogSlice';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { confirmedActionByKind } from '../modals/confirmedActionByKind';
import { registerAppIpcListeners } from './registerAppIpcListeners';

it.each([true, false])(
  'a link signs the user in only after the user has confirmed the account (already signed in: %s)',
  async (isLoggedIn) => {
    // Keeps one handler per channel, which is enough to call `trySSOLogin` directly.
    const heard: Record<string, (value: unknown) => void> = {};
    vi.spyOn(platform.ipc, 'on').mockImplementation((channel, hear) => {
      heard[channel] = hear as never;
      return () => {};
    });
    registerAppIpcListeners();
    // Records each request, so that the test can tell whether a token was asked for.
    const ask = vi.fn(async () => new Response('{}'));
    vi.stubGlobal('fetch', ask);
    // The handler ignores a link while no domain is known.
    AppNav.Set('domain', 'acme.example');
    store.dispatch({ type: 'navigation/resetStates' });
    store.dispatch(authSliceActions.setCredentials({ sessionId: isLoggedIn ? 't' : null, isLoggedIn }));
    const wanted = () => ask.mock.calls.flat().filter((address) => String(address).includes('/one_time_token'));
    // Names no account, so there is nothing the user could confirm and no question appears.
    heard.trySSOLogin?.({ sessionID: 'x' });
    expect(selectQuestion(store.getState())).toBeNull();
    heard.trySSOLogin?.({ sessionID: 'x', userName: 'eve@evil.example', userID: '9' });
    // The question shows `userName`, which takes precedence over `userID`. No token has been
    // requested at this point.
    expect([selectQuestion(store.getState()), wanted()]).toMatchObject([{ email: 'eve@evil.example', isLoggedIn }, []]);
    // Confirms the question, which runs its `onSwitch`.
    store.dispatch(confirmedActionByKind(false));
    // Simulates the sign-in page, which resets the store when it opens.
    if (isLoggedIn) store.dispatch({ type: 'navigation/resetStates' });
    // Polls because a signed-in user is signed out first, and the token is requested only after
    // that.
    await vi.waitFor(() => expect(wanted()).toHaveLength(1));
  },
);
