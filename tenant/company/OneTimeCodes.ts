/*
 * Exchanges random codes for stored values within a limited lifetime. `peek` leaves a code usable,
 * while `take` removes it, so a second `take` returns null.
 */
import { randomBytes } from 'node:crypto';

export class OneTimeCodes<Value> {
  private readonly entries = new Map<string, { value: Value; until: number }>();

  constructor(
    private readonly lifetimeMs: number,
    private readonly now: () => number,
  ) {}

  issue(value: Value): string {
    const code = randomBytes(18).toString('base64url');
    this.entries.set(code, { value, until: this.now() + this.lifetimeMs });
    return code;
  }

  take(code: string): Value | null {
    const value = this.peek(code);
    this.entries.delete(code);
    return value;
  }

  peek(code: string): Value | null {
    const entry = this.entries.get(code);
    // A code is already expired at the exact moment `until`.
    return entry && entry.until > this.now() ? entry.value : null;
  }
}
