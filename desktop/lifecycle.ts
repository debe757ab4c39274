/** Lets `app/` control the windows without importing them: `windows/` registers these functions when it loads. */
interface WindowLifecycle {
  /** Starts the browser process early, so that the first window opens at once. */
  prepare(): Promise<void>;
  /** Asks every window to close. False when one of them stays open. */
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
