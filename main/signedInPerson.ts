let person: string | null = null;
let last: string | null = null;
const listeners = new Set<(person: string | null) => void>();

/** Who is signed in, as the main page tells: the company's address and the user's number. Null over the sign-in page. */
export const signedInPerson = (): string | null => person;

/** Who is signed in or was last in this run: what they were doing may end a little after their sign-out. */
export const lastPerson = (): string | null => last;

export function setSignedInPerson(next: string | null): void {
  if (next === person) return;
  person = next;
  last = next ?? last;
  for (const listener of listeners) listener(next);
}

/** Calls back once, when whoever is signed in now isn't any more. Answers how to stop waiting. */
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
