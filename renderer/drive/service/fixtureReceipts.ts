import type { z } from 'zod';
import { isRecord } from '../../../common/isRecord';
import { sleep } from '../../foundation/utils/timing';
import { checkDriveResponse } from './driveRequest';

/*
 * The tidy-up and duplicates tools can be tried even if the server doesn't offer them. They use built-in data when
 * `driveTidyFixture` or `driveDuplicatesFixture` is "true" in localStorage.
 */

type Operations = Record<string, (...given: never[]) => Promise<unknown>>;

/** Returns a service that calls `fixture` while `isOn` returns true, and `server` otherwise. */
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

/** Imitates a response from the server: returns built-in data after `waitMs` milliseconds. */
export async function fixtureAnswer<Schema extends z.ZodType>(
  schema: Schema,
  make: () => unknown,
  waitMs: number,
): Promise<z.output<Schema>> {
  await sleep(waitMs);
  return checkDriveResponse(schema, make());
}

export const inOneDay = (): string => new Date(Date.now() + 86_400_000).toISOString();

type StoredReceipt = Record<string, unknown>;

/**
 * Imitates the server's record of the last change. The record is in localStorage, so that the change can be undone even
 * after a restart. `undoOf` returns the result of an undo.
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
      // localStorage is full, so this change can't be undone. That is acceptable for built-in data.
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
