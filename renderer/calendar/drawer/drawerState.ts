import type { Payload } from '../../server/chatAdapters/valueRules';
import type { CalendarEventDetail, CalendarEventRow } from '../calendarSchemas';
import type { CalendarPerson, EventDraft } from '../event/eventDraft';
import type { EventReply } from '../event/eventReply';

/** What the drawer shows. Null means that it is closed. */
type DrawerMode = 'settings' | 'detail' | 'edit' | 'new' | 'invites' | 'day' | null;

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
  /** True when the last change failed because somebody else had changed the event. */
  conflict: boolean;
  draft: EventDraft | null;
  /** The draft before the user changed anything. */
  untouched: EventDraft | null;
  chosen: CalendarPerson[];
  invites: { rows: Payload[]; nextCursor: string } | null;
  /** True when the invitations must be loaded again, because the user has replied to one since. */
  hasReplied: boolean;
  reply: EventReply | null;
  /** False until the unsaved draft has been restored from disk, if there is one. */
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

/** Closes the drawer and forgets its event, which was deleted or can't be shown any more. */
export const drawerWithoutEvent: Partial<DrawerState> = { ...closedDrawer, row: null, detail: null };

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

/**
 * True when the user has typed a comment or changed the event. This input must not be lost, even if the event was
 * deleted.
 */
export const hasUnsavedInput = (drawer: Pick<DrawerState, 'draft' | 'untouched' | 'reply'>): boolean =>
  Boolean(drawer.reply?.comment.trim()) || isDraftChanged(drawer);

export const isUnsaved = (drawer: Pick<DrawerState, 'draft' | 'untouched' | 'reply'>): boolean =>
  drawer.reply !== null || isDraftChanged(drawer);
