import { atSessionEnd } from '../../foundation/session/sessionLife';

let turn = 0;

/**
 * Returns a function that returns true until the user opens something else in the drive. Responses that arrive later
 * must be ignored.
 */
export function whileNobodyNavigates(): () => boolean {
  const now = turn;
  return () => now === turn;
}

/**
 * Called when the user opens something in the drive. Returns a function that returns true until the user opens
 * something else.
 */
export function beginNavigation(): () => boolean {
  turn += 1;
  return whileNobodyNavigates();
}

atSessionEnd(beginNavigation);
