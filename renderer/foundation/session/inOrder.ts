import { atSessionEnd, sessionNumber } from './sessionLife';

const last = new Map<string, Promise<unknown>>();
atSessionEnd(() => last.clear());

/**
 * Changes of one thing reach the server in the order in which they were made: each waits for the answer to the one before
 * it, whatever that is. What still waits when the session ends is never sent.
 */
export function inOrder<Answer>(name: string, change: () => Promise<Answer>): Promise<Answer> {
  const before = last.get(name);
  const session = sessionNumber();
  const isLast = () => last.get(name) === own;
  const forget = () => void (isLast() && last.delete(name));
  const next = () => (session === sessionNumber() ? change() : Promise.reject(new Error('signed out')));
  const own: Promise<Answer> = before ? before.then(next, next) : change();
  last.set(name, own);
  own.then(forget, forget);
  return own;
}
