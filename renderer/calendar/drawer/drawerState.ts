import type { Payload } from '../../server/chatAdapters/valueRules';
import type { CalendarEventDetail, CalendarEventRow } from '../calendarSchemas';
import type { CalendarPerson, EventDraft } from '../event/eventDraft';
import type { EventReply } from '../event/eventReply';

/** What the drawers show. */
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
  /** Another number for each opening: what was written about an event belongs to one of them. */
  opening: number;
  loading: boolean;
  error: string | null;
  /** The last change failed because somebody else has changed the event. */
  conflict: boolean;
  draft: EventDraft | null;
  /** The draft as the editor opened. */
  untouched: EventDraft | null;
  chosen: CalendarPerson[];
  invites: { rows: Payload[]; nextCursor: string } | null;
  /** The list of invitations is older than the last reply. */
  hasReplied: boolean;
  /** The reply that is being written. */
  reply: EventReply | null;
  /** The draft that an earlier page may have left has been looked for. */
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

/** An event that can't be shown any more. */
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

/** Something was written that can't be chosen again with a click. */
export const hasWords = (drawer: Pick<DrawerState, 'draft' | 'untouched' | 'reply'>): boolean =>
  Boolean(drawer.reply?.comment.trim()) || isDraftChanged(drawer);

export const isUnsaved = (drawer: Pick<DrawerState, 'draft' | 'untouched' | 'reply'>): boolean =>
  drawer.reply !== null || isDraftChanged(drawer);
