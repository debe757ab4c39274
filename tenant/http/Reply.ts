/** The bytes of a file from `start` to `end`, including the byte at `end`. They are streamed from the disk. */
export class FilePart {
  constructor(
    readonly path: string,
    readonly start: number,
    readonly end: number,
  ) {}

  get length(): number {
    return this.end - this.start + 1;
  }
}

/** A response whose text is sent piece by piece while it is generated. */
export class EventStream {
  constructor(readonly pieces: AsyncIterable<string>) {}
}

/** A response that needs more than a JSON body and status 200. */
export class Reply {
  constructor(
    readonly status: number,
    /** Text, bytes, a `FilePart` and an `EventStream` are sent unchanged, anything else as JSON. */
    readonly body?: unknown,
    readonly headers: Record<string, string> = {},
  ) {}
}

export const page = (html: string, status = 200): Reply =>
  new Reply(status, html, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });

export const redirect = (address: string): Reply => new Reply(302, undefined, { location: address });
