import type { z } from 'zod';
import { isRecord } from '../../../common/isRecord';
import { sleep } from '../../foundation/utils/timing';
import { checkDriveAnswer } from './driveRequest';

/*
 * The tools that tidy up can be tried on built-in data, without a server: a switch in the page's storage turns that on. What
 * such data answers passes the same checks as the server's answers.
 */

type Operations = Record<string, (...given: never[]) => Promise<unknown>>;

/** The server's operations, or those on built-in data while the switch is on, which is looked up at each call. */
export function withFixture<Service extends Operations>(
  isOn: () => boolean,
  server: Service,
  fixture: Service,
): Service {
  const choose =
    (name: string) =>
    (...given: never[]) =>
      (isOn() ? fixture : server)[name]?.(...given);
  return Object.fromEntries(Object.keys(server).map((name) => [name, choose(name)])) as Service;
}

/** An answer made of built-in data once the time is over that a server would take. */
export async function fixtureAnswer<Schema extends z.ZodType>(
  schema: Schema,
  make: () => unknown,
  waitMs: number,
): Promise<z.output<Schema>> {
  await sleep(waitMs);
  return checkDriveAnswer(schema, make());
}

export const inOneDay = (): string => new Date(Date.now() + 86_400_000).toISOString();

type StoredReceipt = Record<string, unknown>;

/**
 * The last receipt of a tool, which lasts as long as the page's storage.
 * @param undoOf what an undo of the receipt brings about
 */
export function fixtureReceipts<Schema extends z.ZodType>(
  key: string,
  schema: Schema,
  undoOf: (receipt: StoredReceipt) => object,
) {
  const read = (): StoredReceipt | null => {
    try {
      const stored: unknown = JSON.parse(localStorage.getItem(key) ?? 'null');
      return isRecord(stored) ? stored : null;
    } catch {
      return null;
    }
  };
  const store = (receipt: StoredReceipt | null): void => {
    try {
      if (receipt) localStorage.setItem(key, JSON.stringify(receipt));
      else localStorage.removeItem(key);
    } catch {
      // Without room the receipt can't be undone; it is only a try.
    }
  };
  const keep = (receipt: StoredReceipt): StoredReceipt => {
    store(receipt);
    return receipt;
  };
  return {
    keep,
    receipt: () => fixtureAnswer(schema, read, 0),
    latest: () =>
      fixtureAnswer(
        schema.nullable(),
        () => {
          const stored = read();
          return stored && Date.parse(String(stored.undo_until)) > Date.now() ? stored : null;
        },
        150,
      ),
    undo: () =>
      fixtureAnswer(
        schema,
        () => {
          const stored = read();
          return stored && keep({ ...stored, status: 'undone', undo: undoOf(stored) });
        },
        500,
      ),
    async forget() {
      store(null);
      return { ok: true };
    },
  };
}
