import type { RootState } from '../foundation/store/store';

export const selectSessionId = (state: RootState) => state.auth.sessionId;
export const selectIsLoggedIn = (state: RootState) => state.auth.isLoggedIn;
export const selectAuthInProgress = (state: RootState) => state.auth.authInProgress;
export const selectLoginError = (state: RootState) => state.auth.loginError;
export const selectSessionExpired = (state: RootState) => state.auth.sessionExpired;
export const selectLogoutInProgress = (state: RootState) => state.auth.logoutInProgress;
export const selectDomain = (state: RootState) => state.auth.domain;
export const selectCurrentUserId = (state: RootState) => state.auth.currentUserId;

/** Names one person on one tenant, so that caches of two people never mix; null while nobody is signed in. */
export function selectAccountKey({ auth }: RootState): string | null {
  return auth.sessionId ? `${auth.domain ?? ''}|${auth.currentUserId ?? ''}` : null;
}
