import type { ListView } from '../list/listViewStorage';
import type { LinkableAccount } from '../records/accountRecords';
import type { NotepadNotebook } from '../records/notebookRecords';
import type { NoteTemplate } from '../records/settingsRecords';
import type { UpcomingMeeting } from '../records/UpcomingMeeting';

export interface NotebooksState {
  /** In the order in which they are shown. */
  items: NotepadNotebook[];
  loaded: boolean;
  /** True when the list of notebooks couldn't be loaded, and hadn't been loaded before. */
  unavailable?: boolean;
}

export interface NoteTemplatesState {
  status: 'idle' | 'loading' | 'ready' | 'unavailable';
  items: NoteTemplate[];
  defaultTemplateId: string | null;
  fetchedAt: number | null;
}

/** The customer accounts to which a note can be linked. */
export interface ZedavCsState {
  status: 'idle' | 'loading' | 'available' | 'unavailable';
  accounts: LinkableAccount[];
}

/** ID of a note template, or "auto" to let the server choose. */
export type TemplateShape = number | 'auto';

export interface UpcomingState {
  meetings: UpcomingMeeting[];
  enabled: boolean | null;
  nextPollInSeconds: number | null;
  fetchedAt: number | null;
  /** IDs of the calendar events for which the user has already seen a prompt to take notes. */
  promptedEventIds: string[];
  /** Note templates that the user has chosen, keyed by the ID of the calendar event. */
  shapePicks: Record<string, TemplateShape>;
  /** Keyed by the ID of the calendar event: the note template that the server remembers for it, or null. */
  rememberedShapes: Record<string, number | null>;
  /**
   * IDs of the calendar events that were recorded since the calendar was last loaded. The app doesn't offer to take
   * notes of them again.
   */
  takenEventIds: string[];
}

/** The calendar event that is being recorded. */
export interface CaptureContext {
  title?: string | null;
  calendarEventId?: string | null;
  calendarProvider?: string | null;
}

export interface ListViewState extends ListView {
  /** True once the app has restored the list's filter, search and order from the last run, if there were any. */
  restored: boolean;
}
