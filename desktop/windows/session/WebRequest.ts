/** A response, as Electron describes it to the listener. */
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

/** The host's listener for the responses of a session. There can be only one. */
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

  /** Resolves with the listener's changes to a response. */
  ask(details: AnswerDetails): Promise<Verdict> {
    const { listener } = this;
    return new Promise((resolve) => (listener ? listener(details, resolve) : resolve({})));
  }
}
