/** An answer outside 2xx, in the shape that every endpoint refuses with. */
export class Refusal extends Error {
  readonly body: Record<string, unknown>;

  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    extra: Record<string, unknown> = {},
    readonly headers: Record<string, string> = {},
  ) {
    super(message);
    this.body = { error: { code, message }, ...extra };
  }
}

export function refuse(status: number, code: string, message: string, extra?: Record<string, unknown>): never {
  throw new Refusal(status, code, message, extra);
}
