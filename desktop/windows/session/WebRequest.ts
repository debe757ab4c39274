/** The details of a response that the listener receives, as in Electron. */
export interface AnswerDetails {
  url: string;
  method: string;
  webContents?: unknown;
  responseHeaders: Record<string, string[]>;
}

interface Verdict {
  responseHeaders?: Record<string, string | string[]>;
  statusLine?: string;
}

type AnswerListener = (details: AnswerDetails, callback: (verdict: Verdict) => void) => void;

/** Lets the host listen to the responses of a session, and change them. There can be only one listener. */
export class WebRequest {
  private listener: AnswerListener | null = null;

  constructor(private readonly onChange: () => void) {}

  get isHeard(): boolean {
    return this.listener !== null;
  }

  onHeadersReceived(listener: AnswerListener | null): void {
    this.listener = listener;
    this.onChange();
  }

  /** Calls the listener with a response. Resolves with the listener's changes. */
  ask(details: AnswerDetails): Promise<Verdict> {
    const { listener } = this;
    return new Promise((resolve) => (listener ? listener(details, resolve) : resolve({})));
  }
}
