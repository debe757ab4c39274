import { app } from 'electron';
import { guarded } from '../guarded';
import { restart, restartToUpdate } from '../updates/restartToUpdate';
import { isUpdateSimulated } from '../updates/simulateUpdate';
import { updateControls } from '../updates/updateControls';

let requested = false;

/** Starts the application again, into the new version when one is ready. */
export const relaunchApp: () => void = guarded('[relaunchApp]', async () => {
  const { phase, held } = updateControls.getState();
  if (phase === 'ready' && !held && !isUpdateSimulated() && (await restartToUpdate())) return;
  requested = true;
  app.quit();
});

/**
 * Whether the quit that begins now is a relaunch, be it into an update. Each quit takes the request with it: when the person
 * cancels the quit, a later one must not start the application again.
 */
export function takeRelaunchRequest(): boolean {
  const wasRequested = requested || restart.isUnderWay;
  requested = false;
  return wasRequested;
}
