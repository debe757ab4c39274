import { atSessionEnd } from './sessionLife';

/** The moment at which a reading was asked for. It is no time of day: two things never happen at the same one. */
export type Asked = number & { readonly __asked: true };

let moment = 0;

/** To be taken right before the request goes out. */
export function askedNow(): Asked {
  moment += 1;
  return moment as Asked;
}

interface Change {
  at: number;
  value: unknown;
}

/**
 * Answers and events overtake each other. What was pushed, or done here, after a reading was asked for is newer than its
 * answer: it is noted here, and laid over the answer before that goes into the store. Each field has a time of its own,
 * since an answer may know of one change and not of another.
 */
export class ChangeLog<Fields extends object> {
  private readonly records = new Map<string, Map<string, Change>>();

  constructor() {
    // The next person's records may have the same keys.
    atSessionEnd(() => this.records.clear());
  }

  private changesOf(key: string | number): Map<string, Change> {
    const changes = this.records.get(String(key)) ?? new Map<string, Change>();
    this.records.set(String(key), changes);
    return changes;
  }

  note(key: string | number, fields: Partial<Fields>, at: number = askedNow()): void {
    const changes = this.changesOf(key);
    for (const [name, value] of Object.entries(fields)) changes.set(name, { at, value });
  }

  /** The same for what an answer tells: it is as old as its question, and undoes nothing newer. */
  noteAnswer(key: string | number, fields: Partial<Fields>, asked: Asked): void {
    const changes = this.changesOf(key);
    for (const [name, value] of Object.entries(fields)) {
      if ((changes.get(name)?.at ?? 0) < asked) changes.set(name, { at: asked, value });
    }
  }

  /** The same for a change that shows before the server has made it: until it answers, no reading knows better. */
  async noteWhile<Answer>(key: string | number, fields: Partial<Fields>, tell: () => Promise<Answer>): Promise<Answer> {
    this.note(key, fields, Number.POSITIVE_INFINITY);
    const own = new Set(Object.keys(fields).map((name) => this.changesOf(key).get(name)));
    try {
      return await tell();
    } finally {
      const at = askedNow();
      // What was changed once more meanwhile has a change of its own.
      for (const change of this.changesOf(key).values()) if (own.has(change)) change.at = at;
    }
  }

  /** What to lay over a record of an answer; null when nothing of it has changed since. */
  since(key: string | number, asked: Asked): Partial<Fields> | null {
    const newer = [...(this.records.get(String(key)) ?? [])].filter(([, { at }]) => at > asked);
    return newer.length > 0 ? (Object.fromEntries(newer.map(([name, { value }]) => [name, value])) as Fields) : null;
  }
}
