import { atSessionEnd, sessionNumber } from './sessionLife';

const last = new Map<string, Promise<unknown>>();
atSessionEnd(() => last.clear());

/**
 * Sends changes of the same thing to the server one after another. Each change waits for the response to the previous
 * one, even if that is an error. Changes that are still waiting when the session ends are never sent.
 */
export function inOrder<Result>(name: string, change: () => Promise<Result>): Promise<Result> {
  const before = last.get(name);
  const session = sessionNumber();
  const isLast = () => last.get(name) === own;
  const forget = () => void (isLast() && last.delete(name));
  const next = () => (session === sessionNumber() ? change() : Promise.reject(new Error('signed out')));
  const own: Promise<Result> = before ? before.then(next, next) : change();
  last.set(name, own);
  own.then(forget, forget);
  return own;
}
