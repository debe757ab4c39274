/*
 * Checks that clearing works after the database connection was lost.
 */
import 'fake-indexeddb/auto';
import { forceCloseDatabase } from 'fake-indexeddb';
import { unwrap } from 'idb';
import { expect, it } from 'vitest';
import { clearChatCaches } from './clearChatCaches';
import { iDBConnection } from './iDBConnection';

it('clears the caches even if the database was closed before', async () => {
  forceCloseDatabase(unwrap(await iDBConnection()) as never);
  // The forced close makes `reopening` forget the old connection, so this opens a new one.
  const db = await iDBConnection();
  await db.put('imageCacheStore', { id: 'photo' });
  await clearChatCaches();
  expect(await db.count('imageCacheStore')).toBe(0);
});
