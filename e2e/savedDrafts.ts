import type { Page } from 'playwright-core';

interface SavedDraft {
  /**
   * The id of the draft's room. For a draft in a thread, it is followed by a colon and the id of the thread's first
   * message.
   */
  place: string;
  html: string;
}

export const savedDrafts = (page: Page): Promise<SavedDraft[]> =>
  page.evaluate(async () => {
    const resultOf = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const db = await resultOf(indexedDB.open('ComposerDB'));
    const rows = await resultOf(db.transaction('drafts').objectStore('drafts').getAll());
    db.close();
    const threads = Object.keys(localStorage)
      .filter((key) => key.startsWith('threadDrafts:'))
      .flatMap((key) => Object.entries<{ body: string }>(JSON.parse(localStorage.getItem(key) ?? '{}')));
    return [
      ...rows.map(({ teamId, messageBody }) => ({ place: String(teamId), html: String(messageBody) })),
      ...threads.map(([place, { body }]) => ({ place, html: body })),
    ];
  });
