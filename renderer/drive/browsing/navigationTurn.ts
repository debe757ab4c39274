import { atSessionEnd } from '../../foundation/session/sessionLife';

let turn = 0;

/** Gives a test whether the person has stayed where they are: a late answer must not take them elsewhere. */
export function whileNobodyNavigates(): () => boolean {
  const now = turn;
  return () => now === turn;
}

/** The same from the beginning of a move on, which ends all that were begun before. */
export function beginNavigation(): () => boolean {
  turn += 1;
  return whileNobodyNavigates();
}

atSessionEnd(beginNavigation);
