/*
 * Builds the auth slice's actions from plain arguments, so that callers need not know the payload
 * shapes. `configSuccess`, for example, wraps its fields in `{ conf }`. These functions only
 * create actions, and nothing changes until the result is dispatched.
 */
import type { Conf } from '../foundation/config/Conf';
import { type AuthState, authSliceActions } from './authSlice';

export const configSuccess = (conf: Partial<Conf>) => authSliceActions.configSuccess({ conf });
export const setCredentials = (fields: Partial<AuthState>) => authSliceActions.setCredentials({ ...fields });
export const setDomainUrl = (url: string) => authSliceActions.setDomainUrl({ url });
export const setCurrentUserId = (id: number | string, name: string, image: string) =>
  authSliceActions.setCurrentUserId({ currentUserId: id, currentUserName: name, currentUserImage: image });
export const setSessionId = (token: string | null) => authSliceActions.setSessionId({ sessionId: token });
export const resetIsLoggedIn = () => authSliceActions.resetIsLoggedIn();
