import { type DBSchema, type IDBPDatabase, openDB } from 'idb';

const messengerDbName = 'ZedavMessengerDB';
const messengerDbVersion = 2;

interface CachedReaction {
  key: string;
  user_ids: number[];
}

/** A message in the format of the page's store. */
export interface CachedMessage {
  id: string;
  reactions?: CachedReaction[];
  [field: string]: unknown;
}

export interface CachedChat {
  id: string;
  messages: CachedMessage[];
  isGroupChat: boolean;
  teamId: unknown;
  userId: unknown;
  date: number;
}

export interface CachedPerson {
  id: string;
  data: Record<string, unknown>;
  /** The IDs of the cached chats with messages from this person. */
  convList: string[];
}

/** An entry of `imageCacheStore`: a profile picture in `value`, or a PDF attachment in `blob`. */
export interface CachedFile {
  id: string;
  value?: string;
  timeStamp?: number;
  attachment_id?: string;
  blob?: Blob;
  source_url?: string;
  size?: number;
  mime_type?: string;
  updated_at?: string;
}

interface MessengerSchema extends DBSchema {
  chatHistoryStore: { key: string; value: CachedChat };
  peopleCacheStore: { key: string; value: CachedPerson };
  imageCacheStore: { key: string; value: CachedFile };
  notesCacheStore: { key: string; value: { key: string; [field: string]: unknown } };
  notesMetaStore: { key: string; value: { key: string; [field: string]: unknown } };
  notesOutboxStore: { key: number; value: { seq?: number; [field: string]: unknown } };
}

export type MessengerDb = IDBPDatabase<MessengerSchema>;

const messengerStores = [
  { name: 'chatHistoryStore', keyPath: 'id', autoIncrement: false },
  { name: 'peopleCacheStore', keyPath: 'id', autoIncrement: false },
  { name: 'imageCacheStore', keyPath: 'id', autoIncrement: false },
  { name: 'notesCacheStore', keyPath: 'key', autoIncrement: false },
  { name: 'notesMetaStore', keyPath: 'key', autoIncrement: false },
  { name: 'notesOutboxStore', keyPath: 'seq', autoIncrement: true },
] as const;

/** Opens the local database. Creates missing stores and never changes existing ones. */
export async function openMessengerDb(onBlocked: () => void, terminated?: () => void): Promise<MessengerDb> {
  return openDB<MessengerSchema>(messengerDbName, messengerDbVersion, {
    upgrade(db) {
      for (const { name, keyPath, autoIncrement } of messengerStores) {
        if (!db.objectStoreNames.contains(name)) db.createObjectStore(name, { keyPath, autoIncrement });
      }
    },
    blocked: onBlocked,
    terminated,
  });
}
