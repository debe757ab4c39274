import { atSessionEnd } from '../../foundation/session/sessionLife';

let running: symbol | null = null;
atSessionEnd(() => {
  running = null;
});

/**
 * Lets only one change of a file run at a time. Returns null while another change is running, otherwise a function to
 * call at the end. `busy` alone isn't enough, because requests to the host reset it.
 */
export function beginDriveChange(isBusy: boolean): (() => void) | null {
  if (isBusy || running) return null;
  const own = Symbol('change');
  running = own;
  return () => {
    if (running === own) running = null;
  };
}
