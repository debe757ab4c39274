const HANDOFF_MS = 4000;

let beganOnScreen = true;
let handoffEnd = 0;

/**
 * Stores whether this app was in front when the latest capture began. The app returns to the front after the capture
 * only in that case.
 */
export function setCaptureBeganOnScreen(on: boolean): void {
  beganOnScreen = on;
}

export function captureBeganOnScreen(): boolean {
  return beganOnScreen;
}

/** Called when a capture has ended. Until its editor is visible, activating the app must not raise the main window. */
export function armCaptureHandoff(ms = HANDOFF_MS): void {
  handoffEnd = Date.now() + ms;
}

export function isCaptureHandoffActive(): boolean {
  return Date.now() < handoffEnd;
}

export function clearCaptureHandoff(): void {
  handoffEnd = 0;
}
