/** Bytes of a file, first and last included, which go out as they are read. */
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

/** A text that goes out piece by piece, as it is made. */
export class EventStream {
  constructor(readonly pieces: AsyncIterable<string>) {}
}

/** An answer that is more than a JSON body with status 200. */
export class Reply {
  constructor(
    readonly status: number,
    /** Text, bytes and parts of files go out as they are, anything else as JSON. */
    readonly body?: unknown,
    readonly headers: Record<string, string> = {},
  ) {}
}

export const page = (html: string, status = 200): Reply =>
  new Reply(status, html, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });

export const redirect = (address: string): Reply => new Reply(302, undefined, { location: address });
