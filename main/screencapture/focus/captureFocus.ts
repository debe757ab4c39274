const HANDOFF_MS = 4000;

let beganOnScreen = true;
let handoffEnd = 0;

/** Whether this application was in front when the latest capture began: only then is it brought back afterwards. */
export function setCaptureBeganOnScreen(on: boolean): void {
  beganOnScreen = on;
}

export function captureBeganOnScreen(): boolean {
  return beganOnScreen;
}

/** A capture is on its way to its editor: activating the application meanwhile must not raise the main window. */
export function armCaptureHandoff(ms = HANDOFF_MS): void {
  handoffEnd = Date.now() + ms;
}

export function isCaptureHandoffActive(): boolean {
  return Date.now() < handoffEnd;
}

export function clearCaptureHandoff(): void {
  handoffEnd = 0;
}
