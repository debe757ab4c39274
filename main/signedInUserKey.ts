let person: string | null = null;
let last: string | null = null;
const listeners = new Set<(person: string | null) => void>();

/** Returns the company's address and the user's number, for example acme.example|7. Null while nobody is signed in. */
export const signedInUserKey = (): string | null => person;

/**
 * Returns the signed-in user, or the last one if nobody is signed in. Needed for work that ends after a sign-out, such
 * as a recording.
 */
export const lastUserKey = (): string | null => last;

export function setSignedInUser(next: string | null): void {
  if (next === person) return;
  person = next;
  last = next ?? last;
  for (const listener of listeners) listener(next);
}

/** Calls `run` once, when the current user signs out. Returns a function that cancels this. */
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

export const onSignedInUserChange = (listener: (person: string | null) => void): void => void listeners.add(listener);
