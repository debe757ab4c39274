import { atSessionEnd } from '../../foundation/session/sessionLife';

let turn = 0;

/**
 * Returns a function that returns true until the user opens something else in the drive. After that, a late response
 * must not open anything.
 */
export function whileNobodyNavigates(): () => boolean {
  const now = turn;
  return () => now === turn;
}

/** Starts a navigation. Returns a function that returns true until the next navigation starts. */
export function beginNavigation(): () => boolean {
  turn += 1;
  return whileNobodyNavigates();
}

atSessionEnd(beginNavigation);
