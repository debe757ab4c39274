import { atSessionEnd } from './sessionLife';

/** A number that shows the order of requests and changes. Times aren't used, because two of them could be equal. */
export type RequestNumber = number & { readonly __asked: true };

let moment = 0;

/**
 * Call this immediately before sending a request, and pass the returned number to `ChangeLog` together with the
 * response.
 */
export function nextRequestNumber(): RequestNumber {
  moment += 1;
  return moment as RequestNumber;
}

interface Change {
  at: number;
  value: unknown;
}

/**
 * Prevents a response from replacing newer values. While a request is running, an event or the user may change a field,
 * but the response can still contain the old value. Such changes are noted here, and applied to the response before it
 * goes into the store.
 */
export class ChangeLog<Fields extends object> {
  private readonly records = new Map<string, Map<string, Change>>();

  constructor() {
    // The next user's records can have the same keys, so the changes are deleted at the sign-out.
    atSessionEnd(() => this.records.clear());
  }

  private changesOf(key: string | number): Map<string, Change> {
    const changes = this.records.get(String(key)) ?? new Map<string, Change>();
    this.records.set(String(key), changes);
    return changes;
  }

  note(key: string | number, fields: Partial<Fields>, at: number = nextRequestNumber()): void {
    const changes = this.changesOf(key);
    for (const [name, value] of Object.entries(fields)) changes.set(name, { at, value });
  }

  /** Notes the values of a response. A field that has changed since the request was sent keeps its newer value. */
  noteResponse(key: string | number, fields: Partial<Fields>, asked: RequestNumber): void {
    const changes = this.changesOf(key);
    for (const [name, value] of Object.entries(fields)) {
      if ((changes.get(name)?.at ?? 0) < asked) changes.set(name, { at: asked, value });
    }
  }

  /**
   * Notes a change that is shown before the server has confirmed it. Until the confirmation, older values in other
   * responses can't replace the change.
   */
  async noteWhile<Result>(key: string | number, fields: Partial<Fields>, tell: () => Promise<Result>): Promise<Result> {
    this.note(key, fields, Number.POSITIVE_INFINITY);
    const own = new Set(Object.keys(fields).map((name) => this.changesOf(key).get(name)));
    try {
      return await tell();
    } finally {
      const at = nextRequestNumber();
      // Skips fields that were changed again during the request.
      for (const change of this.changesOf(key).values()) if (own.has(change)) change.at = at;
    }
  }

  /** Returns the fields that have changed since the request, to apply them to its response. Null if there are none. */
  since(key: string | number, asked: RequestNumber): Partial<Fields> | null {
    const newer = [...(this.records.get(String(key)) ?? [])].filter(([, { at }]) => at > asked);
    return newer.length > 0 ? (Object.fromEntries(newer.map(([name, { value }]) => [name, value])) as Fields) : null;
  }
}
