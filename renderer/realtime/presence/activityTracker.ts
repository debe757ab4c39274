import { isWithin } from '../../../common/isWithin';

/** Milliseconds for which the user counts as active after an input. */
const ACTIVITY_WINDOW_MS = 300_000;

let lastInput = 0;
let isLocked = false;
let isSystemAsleep = false;
let isWindowHidden = false;

const randomBase36 = () => Array.from({ length: 8 }, () => Math.floor(Math.random() * 36).toString(36)).join('');

/** Identifies this device to the server. A reload of the page creates a new ID. */
export const presenceDeviceId: string =
  globalThis.crypto?.randomUUID?.() ?? `desktop-${Date.now().toString(36)}-${randomBase36()}`;

export const isScreenLocked = (): boolean => isLocked;

export const isLockedOrAsleep = (): boolean => isLocked || isSystemAsleep;

/** True when the user can't see the window. `document.hidden` works only in a browser tab. */
export const isOutOfSight = (): boolean => isLockedOrAsleep() || isWindowHidden || document.hidden;

/** Returns the seconds for which the user still counts as active if there is no further input. */
export function inUseSeconds(now = Date.now()): number {
  if (isLockedOrAsleep() || !isWithin(ACTIVITY_WINDOW_MS, lastInput, now)) return 0;
  return Math.floor((ACTIVITY_WINDOW_MS - (now - lastInput)) / 1000);
}

/** Records that the user has just typed or moved the mouse. Returns true if they were inactive before. */
export function markActivity(now = Date.now()): boolean {
  const wasInUse = inUseSeconds(now) > 0;
  lastInput = now;
  return !wasInUse && inUseSeconds(now) > 0;
}

export function setScreenLocked(flag: boolean): void {
  isLocked = flag;
}

export function setSystemAsleep(isAsleep: boolean): void {
  isSystemAsleep = isAsleep;
}

export function setWindowHidden(isHidden: boolean): void {
  isWindowHidden = isHidden;
}

export function resetActivity(): void {
  lastInput = 0;
  isLocked = false;
  isSystemAsleep = false;
  isWindowHidden = false;
}
