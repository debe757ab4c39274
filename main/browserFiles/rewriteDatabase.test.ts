/*
 * Lets a real Chromium fill a temporary profile, rewrites its databases with `rewriteDatabase` and
 * lets the browser read them again. What a page finds must be the same text before and after,
 * while the deleted texts must be gone from the raw files. The browser runs only inside
 * `inBrowser`, so the files are rewritten between two sessions. A second test needs no browser and
 * checks that an unreadable database stays as it is.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { findChromium } from '../../desktop/windows/chromium/chromiumCommand';
import { temporaryFolder } from '../testing/temporaryFolder';
import { rewriteDatabase } from './rewriteDatabase';

const executablePath = findChromium();

/** Runs something in a page whose databases lie in the profile. */
async function inBrowser<Result>(profile: string, work: (page: Page) => Promise<Result>): Promise<Result> {
  const args = ['--no-sandbox', '--allow-file-access-from-files'];
  const context = await chromium.launchPersistentContext(profile, { executablePath, args });
  const page = await context.newPage();
  const file = join(profile, 'page.html');
  writeFileSync(file, '<p>A page</p>');
  await page.goto(pathToFileURL(file).href);
  const result = await work(page);
  // The browser has to be gone before the caller goes on, because a database may be rewritten only
  // while nobody has it open.
  await context.close();
  return result;
}

/** Everything that a page finds, as text. */
const readAll = (page: Page) =>
  page.evaluate(async () => {
    // Sorted, because the result is compared as text and the order of the entries in
    // `localStorage` is not guaranteed.
    const found: unknown[] = [Object.entries(localStorage).sort()];
    for (const name of ['work', 'caches']) {
      const db = await new Promise<IDBDatabase>((resolve) => {
        const request = indexedDB.open(name);
        request.onsuccess = () => resolve(request.result);
      });
      for (const store of db.objectStoreNames) {
        const records = db.transaction(store).objectStore(store);
        // All three requests are made before anything is awaited, while the transaction is still
        // active. `getAllKeys` and `getAll` both follow the order of the keys, so keys and values
        // match by position.
        const [keys, values, byKind] = await Promise.all(
          [records.getAllKeys(), records.getAll(), records.index('kind').getAllKeys()].map(
            (request) =>
              new Promise<unknown[]>((resolve) => {
                request.onsuccess = () => resolve(request.result);
              }),
          ),
        );
        const texts = (values ?? []).map(async (value) => {
          // `JSON.stringify` would turn a `Blob` into an empty object, so its content is read as
          // text and a lost or mixed-up file shows in the comparison.
          const { file, ...rest } = value as { file: Blob };
          return [rest, await file.text()];
        });
        found.push(name, store, keys, await Promise.all(texts), byKind);
      }
      db.close();
    }
    return JSON.stringify(found);
  });

const databases = (profile: string) => [
  join(profile, 'Default/Local Storage/leveldb'),
  join(profile, 'Default/IndexedDB/file__0.indexeddb.leveldb'),
];
/** The engine writes texts with letters of other scripts in two bytes each. */
const holds = (folder: string, text: string) =>
  readdirSync(folder)
    .map((name) => readFileSync(join(folder, name)))
    .some((content) => content.includes(text) || content.includes(Buffer.from(text, 'utf16le')));

it('keeps all that is there and nothing that was deleted, also of megabytes that lie in tables', async () => {
  const profile = temporaryFolder();
  await inBrowser(profile, (page) =>
    page.evaluate(() => {
      for (let index = 0; index < 30; index += 1)
        localStorage.setItem(`key ${index}`, `SECRET ${index} ü漢`.repeat(50));
    }),
  );
  const before = await inBrowser(profile, async (page) => {
    await page.evaluate(async () => {
      // The same changes each time.
      let seed = 7;
      // The product stays below 2^53, so the sequence is exact. The first seed after 7 is 337,897,
      // which gives about 0.00016.
      const random = () => {
        seed = (seed * 48_271) % 2_147_483_647;
        return seed / 2_147_483_647;
      };
      // One random number is drawn and then repeated, so `text(2000)` is roughly 40,000 characters
      // long.
      const text = (length: number) => `${random()} `.repeat(length);
      for (let index = 0; index < 20; index += 1) localStorage.removeItem(`key ${index}`);
      for (let index = 20; index < 30; index += 1) localStorage.setItem(`key ${index}`, `kept ${index} ü漢`);
      for (const name of ['work', 'caches']) {
        const db = await new Promise<IDBDatabase>((resolve) => {
          const request = indexedDB.open(name, 1);
          request.onupgradeneeded = () => {
            for (const store of ['one', 'two']) {
              // Records in `two` get their keys from the store, counted from 1. Those in `one` are
              // put under keys that the test chooses.
              request.result.createObjectStore(store, { autoIncrement: store === 'two' }).createIndex('kind', 'kind');
            }
          };
          request.onsuccess = () => resolve(request.result);
        });
        const change = (make: (one: IDBObjectStore, two: IDBObjectStore) => void) =>
          new Promise<void>((resolve) => {
            const transaction = db.transaction(['one', 'two'], 'readwrite');
            make(transaction.objectStore('one'), transaction.objectStore('two'));
            transaction.oncomplete = () => resolve();
          });
        const record = (mark: string, length: number) => ({
          kind: Math.floor(random() * 5),
          text: `${mark} ${text(length)}`,
          file: new Blob([mark, text(20)]),
        });
        for (let turn = 0; turn < 150; turn += 1) {
          await change((one, two) => {
            // 150 turns share 100 possible keys, so some records are certainly overwritten and not
            // only cleared at the end.
            one.put(record('SECRET', 2000), Math.floor(random() * 100));
            two.add(record('SECRET', 400));
            if (turn % 3 === 0) two.delete(Math.floor(random() * turn));
          });
        }
        await change((one, two) => {
          one.clear();
          two.clear();
        });
        // `caches` stays without records, which covers a database whose stores and indexes are all
        // that is left.
        if (name === 'caches') continue;
        for (let index = 0; index < 40; index += 1) {
          await change((one, two) => {
            // Odd turns use numbers as keys and even turns use texts, so both types of key must
            // survive.
            one.put(record('kept', index * 20), index % 2 ? index : `text ${index}`);
            two.add(record('kept', 5));
          });
        }
      }
    });
    return readAll(page);
  });
  const [values = '', records = ''] = databases(profile);
  // Without the deleted texts in the files at this point, their absence after the rewriting would
  // prove nothing.
  expect([holds(values, 'SECRET'), holds(records, 'SECRET')]).toEqual([true, true]);
  // Makes sure that tables are read too, and not only a log.
  expect(readdirSync(records).filter((name) => name.endsWith('.ldb')).length).toBeGreaterThan(0);
  for (const folder of [values, records]) rewriteDatabase(folder);
  expect([holds(values, 'SECRET'), holds(records, 'SECRET')]).toEqual([false, false]);
  expect(await inBrowser(profile, readAll)).toBe(before);
  // What the browser has made of the new files is as good as any other.
  for (const folder of [values, records]) rewriteDatabase(folder);
  expect(await inBrowser(profile, readAll)).toBe(before);
}, 120_000);

it('touches nothing of a database that it doesn’t understand', () => {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'CURRENT'), 'MANIFEST-000004\n');
  // Taken as a log, these bytes announce a piece of 1,799 bytes (0x0707), which reaches far beyond
  // the 100 that are there.
  writeFileSync(join(folder, 'MANIFEST-000004'), Buffer.alloc(100, 7));
  expect(() => rewriteDatabase(folder)).toThrow();
  expect(readdirSync(folder)).toEqual(['CURRENT', 'MANIFEST-000004']);
});
