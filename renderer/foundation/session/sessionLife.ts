import { log } from '../log/log';
import type { RootState } from '../store/store';

/**
 * This file manages everything that belongs to the signed-in user and must end at the sign-out: timers, running
 * requests, and variables of other modules. Responses that arrive later are ignored.
 */

/** Identifies a user of a tenant, so that the caches of two users are never mixed. Null while nobody is signed in. */
export function selectAccountKey({ auth }: RootState): string | null {
  return auth.sessionId ? `${auth.domain ?? ''}|${auth.currentUserId ?? ''}` : null;
}

let session = 0;
const timers = new Map<string, ReturnType<typeof setTimeout>>();
const endings = new Set<() => void>();

/**
 * Returns the number of the current session, which increases at every sign-out. If the number has changed since a
 * request, the response belongs to an ended session.
 */
export const sessionNumber = (): number => session;

/**
 * Registers a function that clears a module's own variables at the sign-out. Returns a function that unregisters it.
 */
export function atSessionEnd(forget: () => void): () => void {
  endings.add(forget);
  return () => void endings.delete(forget);
}

/**
 * Returns a function that returns true until the session ends, so that callers can ignore late responses. The user's ID
 * may become known only after the sign-in. This does not end the session.
 */
export function whileSignedIn(getState: () => RootState): () => boolean {
  const account = selectAccountKey(getState());
  const isNameless = !getState().auth.currentUserId;
  const startedIn = session;
  const isSame = (now: string | null) => now === account || (isNameless && now?.startsWith(account ?? ''));
  return () => account !== null && session === startedIn && Boolean(isSame(selectAccountKey(getState())));
}

/** Starts a timer that is cancelled at the sign-out. Does nothing if a timer with this name is already running. */
export function startSessionTimer(name: string, delayMs: number, run: () => void): void {
  if (timers.has(name)) return;
  const timer = setTimeout(() => {
    timers.delete(name);
    run();
  }, delayMs);
  timers.set(name, timer);
}

let pauses = 0;

/** Resolves after the delay. Never resolves if the session ends first. */
export const pauseInSession = (delayMs: number): Promise<null> =>
  new Promise((resolve) => startSessionTimer(`pause ${++pauses}`, delayMs, () => resolve(null)));

/**
 * Returns a function like `pauseInSession`, for work with several pauses. If the session ends between two pauses, the
 * next one never resolves, even if somebody has signed in again.
 */
export function sessionPauses(): typeof pauseInSession {
  const startedIn = session;
  return (delayMs) => (session === startedIn ? pauseInSession(delayMs) : new Promise(() => {}));
}

export function stopSessionTimer(name: string): void {
  clearTimeout(timers.get(name));
  timers.delete(name);
}

const runningLoads = new Map<string, { run: Promise<unknown>; again: boolean }>();

export const isBeingLoaded = (name: string): boolean => runningLoads.has(name);

/**
 * Sends one request at a time for each `name`. If called again meanwhile, repeats the request afterwards, because the
 * response may lack the latest changes. All callers get the last response.
 */
export function readLatest<Result>(
  name: string,
  getState: () => RootState,
  read: () => Promise<Result>,
): Promise<Result> {
  const running = runningLoads.get(name);
  if (running) {
    running.again = true;
    return running.run as Promise<Result>;
  }
  const stillSignedIn = whileSignedIn(getState);
  const current = { run: Promise.resolve() as Promise<unknown>, again: false };
  runningLoads.set(name, current);
  const readUntilQuiet = async () => {
    try {
      let response: Result;
      do {
        current.again = false;
        response = await read();
      } while (current.again && stillSignedIn());
      return response;
    } finally {
      if (runningLoads.get(name) === current) runningLoads.delete(name);
    }
  };
  const run = readUntilQuiet();
  current.run = run;
  return run;
}

export function endSession(): void {
  session += 1;
  runningLoads.clear();
  for (const timer of timers.values()) clearTimeout(timer);
  timers.clear();
  for (const forget of endings) {
    try {
      forget();
    } catch (failure) {
      log.error('[endSession]', (failure as Error)?.stack);
    }
  }
}
