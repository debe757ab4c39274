import type { DBSchema, IDBPDatabase } from 'idb';
import { eraseWhenEmpty, listBuckets, openErasableDb } from '../../foundation/database/erasableDb';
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
  /** While its files are uploaded, a message doesn't stand in its chat yet. */
  stage: 'uploading' | 'sending' | 'failed';
  args: Omit<SendArguments, 'attachments'>;
  fileKeys: string[];
}

/** What is being written in a chat. */
export interface KeptDraft {
  account: string;
  chatId: string;
  teamId: number | null;
  /** HTML of the composer. */
  messageBody: string;
  replyMessageBody: Message | null;
  items: (Omit<AttachmentItem, 'fileObj'> & { fileKey: string })[];
  /** The server had the text as it is. */
  isSaved?: boolean;
  /** Earlier drafts that the server may still have, or yet get. */
  outdated: readonly OutdatedBody[];
  /** The message that it was before it failed. */
  takenBack?: TakenBack | null;
}

export interface KeptFile {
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

type KeptDb = IDBPDatabase<KeptSchema>;

const BUCKET = 'unsent';
const opened = new Map<string, Promise<KeptDb>>();

function openBucket(bucket: string): Promise<KeptDb> {
  const known = opened.get(bucket);
  if (known) return known;
  const forget = () => void opened.delete(bucket);
  const opening = openErasableDb<KeptSchema>({
    bucket,
    name: 'ComposerDB',
    version: 1,
    upgrade(db) {
      db.createObjectStore('sends', { keyPath: 'clientUuid' });
      db.createObjectStore('drafts', { keyPath: ['account', 'chatId'] });
      db.createObjectStore('files', { keyPath: 'key' });
    },
    onClosed: forget,
  });
  opened.set(bucket, opening);
  opening.catch(forget);
  return opening;
}

let bucketInUse = BUCKET;
let erasing: Promise<void> | null = null;

/**
 * What the person wrote and the server doesn't have: it must outlive the page. Each person has files of their own, so that
 * they can go however long those of another have to stay.
 */
export async function openKeptDb(): Promise<KeptDb> {
  const account = keptAccount();
  // The name allows little else, and not much of it. Two that come out alike share their files, nothing more.
  if (account)
    bucketInUse = `${BUCKET}-${account
      .replace(/[^a-z0-9]/gi, '-')
      .slice(-50)
      .toLowerCase()}`;
  const bucket = bucketInUse;
  await erasing;
  return openBucket(bucket);
}

/** What the server has needs no place on a machine where others may sign in. */
async function dropSavedDrafts(db: KeptDb): Promise<void> {
  const change = db.transaction('drafts', 'readwrite');
  for (const draft of await change.store.getAll()) {
    const hasMore = draft.items.length > 0 || draft.replyMessageBody || draft.outdated.length > 0;
    if (draft.isSaved && !hasMore) await change.store.delete([draft.account, draft.chatId]);
  }
  await change.done;
}

async function eraseSettled(): Promise<void> {
  const known = new Set([...opened.keys(), ...(await listBuckets())]);
  for (const bucket of known) {
    if (!bucket.startsWith(BUCKET)) continue;
    const db = await openBucket(bucket);
    await dropSavedDrafts(db);
    await eraseWhenEmpty(bucket, db);
  }
}

/** Once nobody is signed in: leaves only what the server doesn't have. */
export function forgetSettled(): Promise<void> {
  erasing ??= eraseSettled()
    .catch((failure) => log.error('[composer/kept]', (failure as Error)?.message ?? failure))
    .finally(() => {
      erasing = null;
    });
  return erasing;
}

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
