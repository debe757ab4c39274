import { type DBSchema, type IDBPDatabase, openDB } from 'idb';
import { reopening } from '../../foundation/database/reopening';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import type { AttachmentItem, Message } from '../../server/chatAdapters/records';
import type { OutdatedBody } from '../drafts/roomDrafts';
import type { ReturnedMessage } from '../send/returnedMessage';
import type { SendArguments } from '../send/SendArguments';

/** A message that the server has not confirmed. */
export interface SavedSend {
  clientUuid: string;
  account: string;
  createdAt: number;
  /**
   * "held" while the user is asked to confirm the message, or while the message is being scheduled. After a restart, a
   * held message returns to the composer if the server doesn't have it.
   */
  stage: 'held' | 'sending' | 'failed';
  args: Omit<SendArguments, 'attachments'>;
  fileKeys: string[];
}

/** The draft of a chat, or the files in the reply box of a thread. */
export interface SavedDraft {
  account: string;
  /** ID of a chat, or the key of a thread from `placeKeyOf`. */
  chatId: string;
  teamId: number | null;
  /** Name of the chat, which may be missing from the chat list after a restart. */
  name?: string;
  /** HTML of the composer. */
  messageBody: string;
  replyMessageBody: Message | null;
  items: (Omit<AttachmentItem, 'fileObj'> & { fileKey: string })[];
  /** True when the server had the same text at the time when the draft was stored. */
  isSaved?: boolean;
  /**
   * True for a draft that was hidden when the session expired. At the next sign-in, the server's draft replaces it. But
   * if the server refuses access to the room, its draft can't be read, so this one is shown again.
   */
  isParked?: boolean;
  /**
   * Earlier drafts that the user has changed or cleared. The server may still return them, but they must not be shown
   * again.
   */
  outdated: readonly OutdatedBody[];
  /** The unsent message that was put back into this draft. */
  takenBack: ReturnedMessage | null;
}

interface SavedFile {
  key: string;
  name: string;
  type: string;
  lastModified: number;
  content: Blob;
}

interface ComposerSchema extends DBSchema {
  sends: { key: string; value: SavedSend };
  drafts: { key: [account: string, chatId: string]; value: SavedDraft };
  files: { key: string; value: SavedFile };
}

/** The database for drafts and unsent messages, so that they survive a restart. */
export const openComposerDb = reopening((terminated) =>
  openDB<ComposerSchema>('ComposerDB', 1, {
    upgrade(db) {
      db.createObjectStore('sends', { keyPath: 'clientUuid' });
      db.createObjectStore('drafts', { keyPath: ['account', 'chatId'] });
      db.createObjectStore('files', { keyPath: 'key' });
    },
    terminated,
  }),
);

/**
 * Runs a change of the database. An error is only logged, so that the user can go on writing and sending. Returns false
 * in this case.
 */
export async function changeComposerDb(
  change: (db: IDBPDatabase<ComposerSchema>) => Promise<unknown>,
): Promise<boolean> {
  try {
    await change(await openComposerDb());
    return true;
  } catch (failure) {
    log.error('[composer/unsent]', (failure as Error)?.message ?? failure);
    return false;
  }
}

/** Identifies the signed-in user, for example acme|7, even before the server has responded. Null when signed out. */
export function currentAccountKey(): string | null {
  const { Domain, UserID } = AppNav.Get();
  return Domain && UserID ? `${Domain}|${UserID}` : null;
}
