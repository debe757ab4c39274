import type { Table } from '../../foundation/store/Table';
import type { Id } from '../../server/endpoints/pathParts';
import type { OutboxEntry } from '../outbox/outbox';
import type { NotepadMeeting } from '../records/meetingRecords';

/** What the server was asked to list. */
export interface ListScope {
  view?: string | null;
  filter?: string | null;
  notebookId?: Id | null;
  q?: string | null;
  sort?: string | null;
}

export interface MeetingListState {
  /** Also notes that the list doesn't show: opened from a link, a search or another notebook. */
  byId: Table<NotepadMeeting>;
  /** In the order shown. */
  allIds: Id[];
  page: number;
  nextCursor: number | null;
  hasMore: boolean;
  isLoading: boolean;
  error: string | null;
  /** Absent until a load sets it. */
  scope?: ListScope | null;
}

export interface CacheState {
  hydrated: boolean;
  hydratedAt: number | null;
  /** Rows of the notes cache that could not be read. */
  dropped: number;
}

export interface OutboxState {
  /** Writes that the server hasn't taken yet, as the outbox on the device has them. */
  entries: OutboxEntry[];
  draining: boolean;
  lastDrainAt: number | null;
  /** In a row. */
  failedPasses: number;
}
