import type { LinkableAccount } from '../records/accountRecords';
import type { NotepadNotebook } from '../records/notebookRecords';
import type { NoteTemplate } from '../records/settingsRecords';
import type { UpcomingMeeting } from '../records/UpcomingMeeting';
import type { ListView } from '../storedListView';

export interface NotebooksState {
  /** In the order shown. */
  items: NotepadNotebook[];
  /** The server's list has come. */
  loaded: boolean;
  /** A load failed before any list had come. */
  unavailable?: boolean;
}

export interface NoteTemplatesState {
  status: 'idle' | 'loading' | 'ready' | 'unavailable';
  items: NoteTemplate[];
  defaultTemplateId: string | null;
  fetchedAt: number | null;
}

/** The customer accounts that a note can be linked to. */
export interface ZedavCsState {
  status: 'idle' | 'loading' | 'available' | 'unavailable';
  accounts: LinkableAccount[];
}

/** What the notes of a meeting will look like: a template's id, or what the server finds fit. */
export type TemplateShape = number | 'auto';

export interface UpcomingState {
  meetings: UpcomingMeeting[];
  enabled: boolean | null;
  nextPollInSeconds: number | null;
  fetchedAt: number | null;
  /** Calendar events that the person was asked about. */
  promptedEventIds: string[];
  /** The person's choice for an event. */
  shapePicks: Record<string, TemplateShape>;
  /** What the server remembers for an event. */
  rememberedShapes: Record<string, number | null>;
  /** Events whose capture ended since the last poll. */
  takenEventIds: string[];
}

/** The calendar meeting that a capture belongs to. */
export interface CaptureContext {
  title?: string | null;
  calendarEventId?: string | null;
  calendarProvider?: string | null;
}

export interface ListViewState extends ListView {
  /** The view of the last run has been looked for. */
  restored: boolean;
}
