import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';

type Fetch = (address: string, init: RequestInit) => Promise<Response>;

/** Replaces `File`. The content can be read synchronously and survives a simulated restart. */
class PlainFile {
  readonly content: string;
  readonly size: number;
  readonly type: string;
  readonly lastModified = 0;
  constructor(
    parts: (string | { content: string })[],
    readonly name: string,
    { type = '' } = {},
  ) {
    this.content = parts.map((part) => (typeof part === 'string' ? part : part.content)).join('');
    this.size = this.content.length;
    this.type = type;
  }
}

/** Replaces `XMLHttpRequest`, which the app uses for uploads. */
class UploadRequest {
  status = 0;
  upload: { onprogress?: (event: object) => void } = {};
  onload?: () => void;
  onerror?: () => void;
  onabort?: () => void;
  private readonly ended: (() => void)[] = [];
  private readonly end = new AbortController();
  private address = '';
  private headers: Record<string, string> = {};

  constructor(private readonly fetch: Fetch) {}

  open(_method: string, address: string) {
    this.address = address;
  }

  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }

  addEventListener(_name: string, listener: () => void) {
    this.ended.push(listener);
  }

  send(file: PlainFile) {
    const init = { method: 'PUT', headers: this.headers, body: file.content, signal: this.end.signal };
    const finish = (tell?: () => void) => {
      tell?.();
      for (const listener of this.ended) listener();
    };
    this.fetch(this.address, init).then(
      ({ status }) => {
        this.status = status;
        finish(this.onload);
      },
      () => finish(this.end.signal.aborted ? this.onabort : this.onerror),
    );
  }

  abort() {
    this.end.abort();
  }
}

/**
 * Replaces the browser's random numbers, stored data, files and time limits, so that a test runs identically each time.
 */
export function replaceBrowser(random: () => number): void {
  vi.spyOn(Math, 'random').mockImplementation(random);
  vi.stubGlobal('indexedDB', new IDBFactory());
  vi.stubGlobal('File', PlainFile);
  // `AbortSignal.timeout` is replaced, because fake timers don't affect it.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const end = new AbortController();
    setTimeout(() => end.abort(new DOMException('The operation timed out.', 'TimeoutError')), ms);
    return end.signal;
  });
  localStorage.clear();
}

/** Sends all requests of the app, including its uploads, to `fetch`. */
export function replaceRequests(fetch: Fetch): void {
  vi.stubGlobal('fetch', (address: string | URL, init: RequestInit = {}) => fetch(String(address), init));
  vi.stubGlobal(
    'XMLHttpRequest',
    class extends UploadRequest {
      constructor() {
        super(fetch);
      }
    },
  );
}
