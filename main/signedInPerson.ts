let person: string | null = null;
let last: string | null = null;
const listeners = new Set<(person: string | null) => void>();

/**
 * The signed-in user as the company's address and the user's number. Reported by the main page, and null on the sign-in
 * page.
 */
export const signedInPerson = (): string | null => person;

/**
 * The user who is signed in or was signed in last during this run. Some of their work may end only after the sign-out.
 */
export const lastPerson = (): string | null => last;

export function setSignedInPerson(next: string | null): void {
  if (next === person) return;
  person = next;
  last = next ?? last;
  for (const listener of listeners) listener(next);
}

/** Calls the function once when the current user signs out. Returns a function that cancels this. */
export function whenSignedOut(run: () => void): () => void {
  if (!person) return () => {};
  const stop = () => void listeners.delete(end);
  const end = () => {
    stop();
    run();
  };
  listeners.add(end);
  return stop;
}

export const onPersonChanged = (listener: (person: string | null) => void): void => void listeners.add(listener);
