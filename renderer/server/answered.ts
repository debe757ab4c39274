/** Thrown when a request returned nothing, for example because the server is down. */
export class NoAnswer extends Error {
  constructor() {
    super('no answer');
    this.name = 'NoAnswer';
  }
}

/**
 * Returns the response, which may be an empty list. Throws when there is none, because GET requests resolve with
 * undefined while the server is down. Callers would otherwise take that for an empty list and drop what they had
 * loaded.
 */
export function answered<Told>(answer: Told): NonNullable<Told> {
  if (answer === null || answer === undefined) throw new NoAnswer();
  return answer;
}
