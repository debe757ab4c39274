import { AppNav } from '../../foundation/session/AppNav';
import type { RootState } from '../../foundation/store/store';

function isSwitchedOn(): boolean {
  try {
    return new AppNav().useClips;
  } catch {
    return false;
  }
}

/** Checks whether the user can take captures now, and which conditions aren't met. */
export function clipsReadiness(getState: () => RootState) {
  const { auth, recorder } = getState();
  const flagOn = isSwitchedOn();
  const isLoggedIn = auth.isLoggedIn === true;
  const tenantHasRecorder = recorder?.featureEnabled === true;
  return { ready: flagOn && isLoggedIn && tenantHasRecorder, flagOn, isLoggedIn, tenantHasRecorder };
}
