export interface ResponseDetails {
  url: string;
  method: string;
  webContents?: unknown;
  responseHeaders: Record<string, string[]>;
}

interface Verdict {
  responseHeaders?: Record<string, string | string[]>;
  statusLine?: string;
}

type ResponseListener = (details: ResponseDetails, callback: (verdict: Verdict) => void) => void;

/**
 * Lets the host change the headers of responses, including those for local files, as in Electron. There can be only one
 * listener.
 */
export class WebRequest {
  private listener: ResponseListener | null = null;

  constructor(private readonly onChange: () => void) {}

  get isHeard(): boolean {
    return this.listener !== null;
  }

  onHeadersReceived(listener: ResponseListener | null): void {
    this.listener = listener;
    this.onChange();
  }

  /** Passes an HTTP response to the listener. Resolves with the listener's changes. */
  ask(details: ResponseDetails): Promise<Verdict> {
    const { listener } = this;
    return new Promise((resolve) => (listener ? listener(details, resolve) : resolve({})));
  }
}
