import type { Payload } from '../../server/chatAdapters/valueRules';
import type { CalendarEventDetail, CalendarEventRow } from '../calendarSchemas';
import type { CalendarPerson, EventDraft } from '../event/eventDraft';
import type { EventReply } from '../event/eventReply';

/** What the drawer shows. Null means that it is closed. */
type DrawerMode = 'settings' | 'detail' | 'edit' | 'new' | 'invites' | 'day' | null;

/** The lists from which an event can be opened. */
type DrawerList = 'invites' | 'day';

export interface DrawerState {
  mode: DrawerMode;
  /** The date whose events are listed. */
  date: string;
  /** The list that the event was opened from. */
  back: DrawerList | null;
  row: CalendarEventRow | null;
  detail: CalendarEventDetail | null;
  /**
   * A new number for each event that is opened. Used as a React key, so that nothing typed for another event remains.
   */
  opening: number;
  loading: boolean;
  error: string | null;
  /** The last change failed because somebody else has changed the event. */
  conflict: boolean;
  draft: EventDraft | null;
  /** The draft before the user changed anything. */
  untouched: EventDraft | null;
  chosen: CalendarPerson[];
  invites: { rows: Payload[]; nextCursor: string } | null;
  /** True when the user has replied since the invitations were loaded. */
  hasReplied: boolean;
  /** The reply that is being written. */
  reply: EventReply | null;
  /** True after the search for a draft that was kept from an earlier page. */
  isRestored: boolean;
}

export const closedDrawer: Partial<DrawerState> = {
  mode: null,
  loading: false,
  draft: null,
  reply: null,
  error: null,
  conflict: false,
};

/** Closes the drawer and removes an event that can no longer be shown. */
export const goneEvent: Partial<DrawerState> = { ...closedDrawer, row: null, detail: null };

export const emptyDrawer: DrawerState = {
  mode: null,
  date: '',
  back: null,
  row: null,
  detail: null,
  opening: 0,
  loading: false,
  error: null,
  conflict: false,
  draft: null,
  untouched: null,
  chosen: [],
  invites: null,
  hasReplied: false,
  reply: null,
  isRestored: false,
};

const isDraftChanged = ({ draft, untouched }: Pick<DrawerState, 'draft' | 'untouched'>): boolean =>
  draft !== null && JSON.stringify(draft) !== JSON.stringify(untouched);

/** True when the user has written something that a few clicks can't restore. */
export const hasWords = (drawer: Pick<DrawerState, 'draft' | 'untouched' | 'reply'>): boolean =>
  Boolean(drawer.reply?.comment.trim()) || isDraftChanged(drawer);

export const isUnsaved = (drawer: Pick<DrawerState, 'draft' | 'untouched' | 'reply'>): boolean =>
  drawer.reply !== null || isDraftChanged(drawer);
