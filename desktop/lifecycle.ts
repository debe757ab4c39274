/**
 * What the application object and the windows need of each other, without importing each other.
 * `windows/` registers its half when it loads; `app/` calls it.
 */
interface WindowLifecycle {
  /** Starts the browser process early, so that the first window opens at once. */
  prepare(): Promise<void>;
  /** Asks every window to close; false when one refused. */
  closeAll(): Promise<boolean>;
  /** Ends every browser process. */
  endProcesses(): Promise<void>;
}

let registered: WindowLifecycle | null = null;

export function setWindowLifecycle(lifecycle: WindowLifecycle): void {
  registered = lifecycle;
}

export function windowLifecycle(): WindowLifecycle | null {
  return registered;
}
