import { atSessionEnd } from '../../foundation/session/sessionLife';

let running: symbol | null = null;
atSessionEnd(() => {
  running = null;
});

/**
 * Files and access are changed one at a time. Gives what ends the change, or null while another runs: `busy` of the state
 * tells the views so, but downloads and the host's work set it and clear it too.
 */
export function beginDriveChange(isBusy: boolean): (() => void) | null {
  if (isBusy || running) return null;
  const own = Symbol('change');
  running = own;
  return () => {
    if (running === own) running = null;
  };
}
