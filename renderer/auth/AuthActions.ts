import { lateBound } from '../foundation/lateBound';
import { logout, notifySessionExpired } from './actions/signOut';
import { configSuccess } from './authCreators';

/** For the layers below, which sign out without importing the sign-in code. Others import the single module. */
export const AuthActions = {
  logout,
  notifySessionExpired,
  configSuccess,
};

declare module '../foundation/lateBound' {
  interface LateBoundSlots {
    AuthActions: typeof AuthActions;
  }
}

lateBound.setAuthActions(AuthActions);
