/** As Electron describes an answer to its listener. */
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

/** The host's one listener to the answers of a session. */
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

  /** Waits for what the listener makes of an answer. */
  ask(details: AnswerDetails): Promise<Verdict> {
    const { listener } = this;
    return new Promise((resolve) => (listener ? listener(details, resolve) : resolve({})));
  }
}
