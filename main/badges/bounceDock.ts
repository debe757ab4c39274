import { app } from 'electron';

export type BounceKind = 'critical' | 'informational';

const BETWEEN_BOUNCES_MS = 1500;

let lastRequest: number | null = null;
/** True while the dock icon bounces for a critical request. An informational request must not end this bouncing. */
let isCriticalRunning = false;
let listensForActivation = false;

function cancelLast(): void {
  if (lastRequest === null) return;
  try {
    app.dock?.cancelBounce(lastRequest);
  } catch {
    // If cancelling fails, the dock icon only bounces for longer.
  }
}

function bounceAgain(left: number): void {
  if (left <= 0) return;
  lastRequest = app.dock?.bounce('informational') ?? null;
  if (left > 1) setTimeout(() => bounceAgain(left - 1), BETWEEN_BOUNCES_MS);
}

export function bounceDock(start: boolean, bounces = 1, kind: BounceKind = 'informational'): void {
  if (!app.dock) return;
  if (!listensForActivation) {
    listensForActivation = true;
    app.on('did-become-active', () => {
      isCriticalRunning = false;
    });
  }
  if (start && kind === 'informational' && isCriticalRunning) return;
  cancelLast();
  isCriticalRunning = false;
  if (!start) lastRequest = null;
  else if (kind === 'critical') {
    lastRequest = app.dock.bounce('critical');
    isCriticalRunning = lastRequest > 0;
  } else bounceAgain(bounces);
}
