/** Ends a request with an error response. */
export class Refusal extends Error {
  /**
   * `extra` is merged last, beside `error`, so a key named `error` in it would replace the code
   * and message.
   */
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

/**
 * Throws, so no code after a call runs.
 */
export function refuse(status: number, code: string, message: string, extra?: Record<string, unknown>): never {
  throw new Refusal(status, code, message, extra);
}
