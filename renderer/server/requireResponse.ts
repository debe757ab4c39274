/** Thrown when a request returned nothing, for example because the server is down. */
export class NoResponse extends Error {
  constructor() {
    super('no answer');
    this.name = 'NoResponse';
  }
}

/**
 * Returns the response, or throws when it is null or undefined. GET requests resolve to undefined while the server is
 * down. Callers would otherwise mistake this for an empty list and drop the data that they had loaded.
 */
export function requireResponse<Told>(response: Told): NonNullable<Told> {
  if (response === null || response === undefined) throw new NoResponse();
  return response;
}
