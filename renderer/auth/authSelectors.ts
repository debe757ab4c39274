/*
 * Reads single fields of the auth state for code that has the root state. Each selector defined
 * here returns the stored value itself and builds no new object, so its result changes only when
 * that field does.
 */
import type { RootState } from '../foundation/store/store';

export const selectSessionId = (state: RootState) => state.auth.sessionId;
export const selectIsLoggedIn = (state: RootState) => state.auth.isLoggedIn;
export const selectAuthInProgress = (state: RootState) => state.auth.authInProgress;
export const selectLoginError = (state: RootState) => state.auth.loginError;
export const selectSessionExpired = (state: RootState) => state.auth.sessionExpired;
export const selectLogoutInProgress = (state: RootState) => state.auth.logoutInProgress;
export const selectDomain = (state: RootState) => state.auth.domain;
export const selectCurrentUserId = (state: RootState) => state.auth.currentUserId;

export { selectAccountKey } from '../foundation/session/sessionLife';
