/*
 * Holds the sign-in state of the window and the reducers that change it. The initial state is read
 * from local storage through `AppNav` and `Conf`, and later changes stay in memory, except that
 * `setSessionId` also writes to storage. `signedIn` and `signedOut` hold the transitions that
 * several actions share. A matcher also watches the actions of other slices to end the progress
 * state.
 */
import { createSlice, type PayloadAction, type UnknownAction } from '@reduxjs/toolkit';
import { noteWindowIdFromLocation } from '../aiNotepad/noteWindow/noteWindowIdentity';
import { Conf } from '../foundation/config/Conf';
import { AppNav } from '../foundation/session/AppNav';
import { wipeSessionOnFirstRun } from '../foundation/session/staySignedIn';
import { isTwoFactorPending } from './twoFactorStep';

export interface AuthState {
  conf: Partial<Conf>;
  isLoggedIn: boolean;
  sessionId: string | null;
  domain: string;
  username: string;
  /** Always empty, because passwords are not stored. */
  password: string;
  authInProgress: boolean;
  loginError: string | null;
  sessionExpired: boolean;
  /**
   * Set by a sign-out. The sign-in reducers do not clear it, but a rebuilt initial state starts
   * with false.
   */
  logoutInProgress: boolean;
  currentUserId: number | string;
  currentUserName: string;
  currentUserImage: string;
  user?: Record<string, unknown>;
}

/** Reads the session from local storage. Runs whenever the store is reset, so that no data of the last user remains. */
function storedSession(): AuthState {
  // When the app starts, ends the session of a user who doesn't want to stay signed in. A note in its own window also
  // runs this code, but must not end the session.
  if (noteWindowIdFromLocation() === null) wipeSessionOnFirstRun();
  // Read after the wipe above, so that a session which has just been ended is not picked up again.
  const { SessionId, Domain, Username } = new AppNav();
  // The spread makes a plain object, which Immer can draft, and top-level changes in the store do
  // not reach the `Conf` object.
  const conf = { ...Conf.Get() };
  return {
    conf,
    isLoggedIn: Boolean(SessionId) && !isTwoFactorPending(conf),
    sessionId: SessionId,
    domain: Domain,
    username: Username,
    password: '',
    authInProgress: false,
    loginError: null,
    sessionExpired: false,
    logoutInProgress: false,
    currentUserId: '',
    currentUserName: '',
    currentUserImage: '',
  };
}

function signedIn(state: AuthState): void {
  state.isLoggedIn = true;
  state.authInProgress = false;
  state.sessionExpired = false;
}

/**
 * Leaves `sessionExpired` alone, so an expiry that was marked before the sign-out is still known
 * afterwards. `conf` and `sessionId` also stay.
 */
function signedOut(state: AuthState): void {
  state.user = {};
  state.isLoggedIn = false;
  state.authInProgress = false;
  state.logoutInProgress = true;
}

/**
 * For example, 'auth/logout' is not foreign, but an action of any other slice is.
 */
const isForeign = (action: UnknownAction) => !action.type.startsWith('auth/');

const authSlice = createSlice({
  name: 'auth',
  initialState: storedSession,
  reducers: {
    setSessionId(state, { payload }: PayloadAction<{ sessionId: string | null }>) {
      state.sessionId = payload.sessionId;
      // Keeps storage in step with the store, with null saved as an empty string.
      AppNav.Set('SessionId', payload.sessionId ?? '');
    },
    setCredentials(state, { payload }: PayloadAction<Partial<AuthState>>) {
      Object.assign(state, payload);
    },
    setDomainUrl(state, { payload }: PayloadAction<{ url: string }>) {
      // Changes the store only. Nothing is written to `AppNav` here.
      state.domain = payload.url;
    },
    setCurrentUserId(
      state,
      { payload }: PayloadAction<Pick<AuthState, 'currentUserId' | 'currentUserName' | 'currentUserImage'>>,
    ) {
      Object.assign(state, payload);
    },
    resetIsLoggedIn(state) {
      state.isLoggedIn = false;
    },
    configSuccess(state, { payload }: PayloadAction<{ conf: Partial<Conf> }>) {
      // Merges at the top level: fields missing from the payload keep their values, but a field
      // that is present as undefined overwrites the old one.
      Object.assign(state.conf, payload.conf);
      state.authInProgress = false;
    },
    loginRequest(state) {
      state.authInProgress = true;
      state.loginError = null;
      state.sessionExpired = false;
    },
    setLoginError(state, { payload }: PayloadAction<string | null>) {
      state.loginError = payload;
      // Passing null removes the message without ending a sign-in that is in progress.
      if (payload !== null) state.authInProgress = false;
    },
    markSessionExpired(state) {
      state.sessionExpired = true;
      state.authInProgress = false;
    },
    clearSessionExpired(state) {
      state.sessionExpired = false;
    },
    loginSuccess: signedIn,
    ssoSuccess: signedIn,
    logout: signedOut,
    logoutAndClear(state) {
      // Calls the helper directly, so the state is the same as after `logout`, but with an empty
      // `conf`.
      signedOut(state);
      state.conf = {};
    },
    updateCurrentUser(state, { payload }: PayloadAction<{ user: Record<string, unknown> }>) {
      state.user = payload.user;
    },
    clearOldLoginData(state) {
      state.conf = {};
    },
    // This action and the next two mark the stages of `confirmWipeOutAsync` and leave the state as
    // it is.
    confirmWipeOutRequest() {},
    confirmWipeOutSuccess() {},
    confirmWipeOutFailure() {},
  },
  extraReducers: (builder) =>
    builder.addMatcher(isForeign, (state) => {
      // If the flag is already false, Immer returns the same state object, so unrelated actions do
      // not look like auth changes.
      state.authInProgress = false;
    }),
});

export const authReducer = authSlice.reducer;
export const authSliceActions = authSlice.actions;
