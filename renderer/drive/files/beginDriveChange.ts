import { atSessionEnd } from '../../foundation/session/sessionLife';

let running: symbol | null = null;
atSessionEnd(() => {
  running = null;
});

/**
 * Starts a change of a file or of its access. Returns a function that ends the change, or null while another change is
 * running. Checking `busy` is not enough, because requests to the host also set and clear it.
 */
export function beginDriveChange(isBusy: boolean): (() => void) | null {
  if (isBusy || running) return null;
  const own = Symbol('change');
  running = own;
  return () => {
    if (running === own) running = null;
  };
}
