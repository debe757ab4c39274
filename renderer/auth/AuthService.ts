import { lateBound } from '../foundation/lateBound';
import { refresh } from './session/refreshSession';

/** The client of the tenant's session endpoints. It remembers nothing but what it writes to local storage. */
export const AuthService = {
  refresh,
};

declare module '../foundation/lateBound' {
  interface LateBoundSlots {
    AuthService: typeof AuthService;
  }
}

lateBound.setAuthService(AuthService);
