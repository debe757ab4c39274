import { app } from 'electron';
import { guarded } from '../guarded';
import { restart, restartToUpdate } from '../updates/restartToUpdate';
import { isUpdateSimulated } from '../updates/simulateUpdate';
import { updateControls } from '../updates/updateControls';

let requested = false;

/**
 * Restarts the app. Also installs an update if one is ready and doesn't have to wait, for example for the end of a
 * call.
 */
export const relaunchApp: () => void = guarded('[relaunchApp]', async () => {
  const { phase, held } = updateControls.getState();
  if (phase === 'ready' && !held && !isUpdateSimulated() && (await restartToUpdate())) return;
  requested = true;
  app.quit();
});

/**
 * Returns true when the app should start again after this quit. Then forgets the request, so that a later quit doesn't
 * start the app again.
 */
export function takeRelaunchRequest(): boolean {
  const wasRequested = requested || restart.isUnderWay;
  requested = false;
  return wasRequested;
}
