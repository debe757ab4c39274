/** Lets `app/` control the windows without importing them: `windows/` registers these functions when it loads. */
interface WindowLifecycle {
  /** Starts the browser process early, so that the first window opens without delay. */
  prepare(): Promise<void>;
  /** Asks every window to close. Resolves with false when one of them stays open. */
  closeAll(): Promise<boolean>;
  endProcesses(): Promise<void>;
}

let registered: WindowLifecycle | null = null;

export function setWindowLifecycle(lifecycle: WindowLifecycle): void {
  registered = lifecycle;
}

export function windowLifecycle(): WindowLifecycle | null {
  return registered;
}
