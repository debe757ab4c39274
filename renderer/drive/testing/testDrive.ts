import { authSliceActions } from '../../auth/authSlice';
import { AppNav } from '../../foundation/session/AppNav';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { driveActions } from '../state/driveSlice';
import { aDriveConfig } from './testRecords';

export const TEST_ACCOUNT = 'acme.example:7';

/** Clears the state of the previous test and signs in a user. Needs jsdom. */
export function signInForDrive(): void {
  localStorage.clear();
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
  AppNav.Set('domain', 'acme.example');
  const person = { sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme.example' };
  store.dispatch(authSliceActions.setCredentials(person));
}

export function openTestDrive(config = aDriveConfig()): void {
  signInForDrive();
  store.dispatch(driveActions.bootStarted(TEST_ACCOUNT));
  store.dispatch(driveActions.configLoaded({ account: TEST_ACCOUNT, config }));
}

/** Returns a promise that the test resolves later, like a slow response. */
export function slowResponse() {
  let resolve: (response: unknown) => void = () => {};
  const promise = new Promise<unknown>((settle) => {
    resolve = settle;
  });
  return { promise, resolve: (response: unknown) => resolve(response) };
}
