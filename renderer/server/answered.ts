/** Thrown when a request returned nothing, for example because the server is down. */
export class NoAnswer extends Error {
  constructor() {
    super('no answer');
    this.name = 'NoAnswer';
  }
}

/**
 * Returns the response, or throws when it is null or undefined. GET requests resolve to undefined while the server is
 * down. Callers would otherwise mistake this for an empty list and drop the data that they had loaded.
 */
export function answered<Told>(answer: Told): NonNullable<Told> {
  if (answer === null || answer === undefined) throw new NoAnswer();
  return answer;
}
