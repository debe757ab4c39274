import { type DBSchema, type IDBPDatabase, openDB } from 'idb';
import { reopening } from '../../foundation/database/reopening';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import type { AttachmentItem, Message } from '../../server/chatAdapters/records';
import type { OutdatedBody } from '../drafts/roomDrafts';
import type { SendArguments } from '../send/SendArguments';
import type { TakenBack } from '../send/takenBack';

/** A message that the server has not confirmed. */
export interface KeptSend {
  clientUuid: string;
  account: string;
  createdAt: number;
  /** "held" while there is a question about it, or it is being scheduled: it may yet come back to its box. */
  stage: 'held' | 'sending' | 'failed';
  args: Omit<SendArguments, 'attachments'>;
  fileKeys: string[];
}

/** What is being written in a chat. */
export interface KeptDraft {
  account: string;
  /** Of a chat, or of the reply box of a thread (`placeKeyOf`). */
  chatId: string;
  teamId: number | null;
  /** Of the chat, which may be gone by the next start. */
  name?: string;
  /** HTML of the composer. */
  messageBody: string;
  replyMessageBody: Message | null;
  items: (Omit<AttachmentItem, 'fileObj'> & { fileKey: string })[];
  /** The server had the text as it is. */
  isSaved?: boolean;
  /** The session has expired since: it stands nowhere until the server has told of the room's draft. */
  isParked?: boolean;
  /** Earlier drafts that the server may still have, or yet get. */
  outdated: readonly OutdatedBody[];
  /** The message that it was before it failed. */
  takenBack: TakenBack | null;
}

interface KeptFile {
  key: string;
  name: string;
  type: string;
  lastModified: number;
  content: Blob;
}

interface KeptSchema extends DBSchema {
  sends: { key: string; value: KeptSend };
  drafts: { key: [account: string, chatId: string]; value: KeptDraft };
  files: { key: string; value: KeptFile };
}

/** What the person wrote and the server doesn't have: it must outlive the page. */
export const openKeptDb = reopening((terminated) =>
  openDB<KeptSchema>('ComposerDB', 1, {
    upgrade(db) {
      db.createObjectStore('sends', { keyPath: 'clientUuid' });
      db.createObjectStore('drafts', { keyPath: ['account', 'chatId'] });
      db.createObjectStore('files', { keyPath: 'key' });
    },
    terminated,
  }),
);

/** Runs a change of the database. One that fails keeps nobody from writing and sending. */
export async function keep(change: (db: IDBPDatabase<KeptSchema>) => Promise<unknown>): Promise<void> {
  try {
    await change(await openKeptDb());
  } catch (failure) {
    log.error('[composer/kept]', (failure as Error)?.message ?? failure);
  }
}

/** Who is signed in, known before any server has answered. */
export function keptAccount(): string | null {
  const { Domain, UserID } = AppNav.Get();
  return Domain && UserID ? `${Domain}|${UserID}` : null;
}
