import type { Table } from '../../foundation/store/Table';
import type { Id } from '../../server/endpoints/pathParts';
import type { OutboxEntry } from '../outbox/outbox';
import type { NotepadMeeting } from '../records/meetingRecords';

/** Filters, search and order of the list that was requested from the server. */
export interface ListScope {
  view?: string | null;
  filter?: string | null;
  notebookId?: Id | null;
  q?: string | null;
  sort?: string | null;
}

export interface MeetingListState {
  /** Also contains notes that aren't in the list, for example because they were opened from a link. */
  byId: Table<NotepadMeeting>;
  /** In the order in which they are shown. */
  allIds: Id[];
  page: number;
  nextCursor: number | null;
  hasMore: boolean;
  isLoading: boolean;
  error: string | null;
  /** Undefined until a list was loaded. */
  scope?: ListScope | null;
}

export interface CacheState {
  hydrated: boolean;
  hydratedAt: number | null;
  /** Number of notes on this device that couldn't be read. */
  dropped: number;
}

export interface OutboxState {
  /** Changes that the server hasn't accepted yet. This is a copy of the outbox that is stored on this device. */
  entries: OutboxEntry[];
  draining: boolean;
  lastDrainAt: number | null;
  /** Number of times in a row that sending the unsent changes has failed. */
  failedPasses: number;
}
