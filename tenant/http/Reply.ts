/** An answer that is more than a JSON body with status 200. */
export class Reply {
  constructor(
    readonly status: number,
    /** Text and bytes go out as they are, anything else as JSON. */
    readonly body?: unknown,
    readonly headers: Record<string, string> = {},
  ) {}
}

export const page = (html: string, status = 200): Reply =>
  new Reply(status, html, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });

export const redirect = (address: string): Reply => new Reply(302, undefined, { location: address });
