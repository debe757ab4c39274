let person: string | null = null;
let last: string | null = null;
const listeners = new Set<(person: string | null) => void>();

/**
 * Returns the signed-in user as "company's address|user's number". The main page reports it. Null while nobody is
 * signed in.
 */
export const signedInPerson = (): string | null => person;

/**
 * Returns the user who is signed in or was signed in last during this run. Work such as a recording may end only after
 * its user has signed out.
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
