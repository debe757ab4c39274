/** The server was asked and told nothing: it is down, or failed without a word. */
export class NoAnswer extends Error {
  constructor() {
    super('no answer');
    this.name = 'NoAnswer';
  }
}

/**
 * What the server told, which may be an empty list. Readings resolve with nothing while the server is down; here that
 * fails as any other failure does, so that nobody takes it for "there is none": what was known stays.
 */
export function answered<Told>(answer: Told): NonNullable<Told> {
  if (answer === null || answer === undefined) throw new NoAnswer();
  return answer;
}
