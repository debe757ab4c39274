import { app } from 'electron';

export type BounceKind = 'critical' | 'informational';

let lastRequest: number | null = null;
/** A critical bounce lasts until the application becomes active; nothing lesser may end it. */
let isCriticalRunning = false;
let listensForActivation = false;

function cancelLast(): void {
  if (lastRequest === null) return;
  try {
    app.dock?.cancelBounce(lastRequest);
  } catch {
    // The bouncing has ended by itself.
  }
}

export function bounceDock(start: boolean, kind: BounceKind = 'informational'): void {
  if (!app.dock) return;
  if (!listensForActivation) {
    listensForActivation = true;
    app.on('did-become-active', () => {
      isCriticalRunning = false;
    });
  }
  if (start && kind === 'informational' && isCriticalRunning) return;
  cancelLast();
  lastRequest = start ? app.dock.bounce(kind) : null;
  isCriticalRunning = kind === 'critical' && Number(lastRequest) > 0;
}
