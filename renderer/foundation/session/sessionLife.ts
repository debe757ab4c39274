import { log } from '../log/log';
import type { RootState } from '../store/store';

/**
 * What the page keeps of a person while they are signed in, and how all of it ends at once: timers, running readings, and
 * whatever a module registers. An answer that comes later belongs to nobody here.
 */

/** Names one person on one tenant, so that caches of two people never mix; null while nobody is signed in. */
export function selectAccountKey({ auth }: RootState): string | null {
  return auth.sessionId ? `${auth.domain ?? ''}|${auth.currentUserId ?? ''}` : null;
}

let session = 0;
const timers = new Map<string, ReturnType<typeof setTimeout>>();
const endings = new Set<() => void>();

/** Raised at every sign-out: what was asked under another number belongs to an ended session. */
export const sessionNumber = (): number => session;

/** For what a module keeps in variables of its own. Answers how to take it back. */
export function atSessionEnd(forget: () => void): () => void {
  endings.add(forget);
  return () => void endings.delete(forget);
}

/**
 * Gives a test whether the session still lasts: an answer that comes after it belongs to nobody here. A start asks for much
 * before it has learnt whose session it goes on with: that is no other session.
 */
export function whileSignedIn(getState: () => RootState): () => boolean {
  const account = selectAccountKey(getState());
  const isNameless = !getState().auth.currentUserId;
  const startedIn = session;
  const isSame = (now: string | null) => now === account || (isNameless && now?.startsWith(account ?? ''));
  return () => account !== null && session === startedIn && Boolean(isSame(selectAccountKey(getState())));
}

/** A timer that ends with the session. While one of that name is waiting, no other starts. */
export function startSessionTimer(name: string, delayMs: number, run: () => void): void {
  if (timers.has(name)) return;
  const timer = setTimeout(() => {
    timers.delete(name);
    run();
  }, delayMs);
  timers.set(name, timer);
}

let pauses = 0;

/** Resolves after the time, and never when the session ends before. */
export const pauseInSession = (delayMs: number): Promise<null> =>
  new Promise((resolve) => startSessionTimer(`pause ${++pauses}`, delayMs, () => resolve(null)));

/** The same for work with several pauses: what fails after the end of the session in which it began never goes on. */
export function sessionPauses(): typeof pauseInSession {
  const startedIn = session;
  return (delayMs) => (session === startedIn ? pauseInSession(delayMs) : new Promise(() => {}));
}

export function stopSessionTimer(name: string): void {
  clearTimeout(timers.get(name));
  timers.delete(name);
}

const readings = new Map<string, { run: Promise<unknown>; again: boolean }>();

export const isBeingRead = (name: string): boolean => readings.has(name);

/**
 * Runs one reading of a name at a time. Who asks for it meanwhile gets the running one, which then reads once more: what
 * came during a reading may not be in its answer.
 */
export function readLatest<Answer>(
  name: string,
  getState: () => RootState,
  read: () => Promise<Answer>,
): Promise<Answer> {
  const running = readings.get(name);
  if (running) {
    running.again = true;
    return running.run as Promise<Answer>;
  }
  const stillSignedIn = whileSignedIn(getState);
  const current = { run: Promise.resolve() as Promise<unknown>, again: false };
  readings.set(name, current);
  const readUntilQuiet = async () => {
    try {
      let answer: Answer;
      do {
        current.again = false;
        answer = await read();
      } while (current.again && stillSignedIn());
      return answer;
    } finally {
      if (readings.get(name) === current) readings.delete(name);
    }
  };
  const run = readUntilQuiet();
  current.run = run;
  return run;
}

export function endSession(): void {
  session += 1;
  readings.clear();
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
