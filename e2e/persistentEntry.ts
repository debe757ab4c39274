import type { Page } from 'playwright-core';

/** Returns the first entry in `LastingStorage` whose key begins with `name`. Empty when there is none. */
export const persistentEntry = (page: Page, name: string): Promise<string> =>
  page.evaluate(
    (start) =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open('LastingStorage');
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const entries = opening.result.transaction('entries').objectStore('entries');
          const reading = entries.getAll(IDBKeyRange.bound(start, `${start}\uffff`));
          reading.onsuccess = () => resolve(String(reading.result[0] ?? ''));
          opening.result.close();
        };
      }),
    name,
  );
