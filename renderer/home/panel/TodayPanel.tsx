import type { NotepadActionItem } from '../../aiNotepad/records/actionItemRecords';
import type { NotepadMeeting } from '../../aiNotepad/records/meetingRecords';
import type { TodayActions } from '../actions/todayActions';
import type { YouAnswer } from '../homeSchemas';
import type { HomePart, HomeState } from '../homeSlice';
import type { ScheduleView, TodayReminderEntry, TodaySelection, WeekView } from '../todayModel';

export interface TodayPanelProps extends TodayActions {
  state: HomeState;
  active: boolean;
  online: boolean;
  /** One part, or all that there are. */
  reload: (part?: HomePart) => void;
  /** In the window, where the link leads to something of it. */
  open: (link: string) => void;
  openBrowser: (link: string) => void;
  selected: TodaySelection | null;
  select: (selection: TodaySelection | null) => void;
  notice: string | null;
  clearNotice: () => void;
  status: string | null;
  busy: boolean;
  error: string | null;
  schedule: ScheduleView | null;
  now: number;
  notesAvailable: boolean;
  pickUp: NotepadActionItem[];
  yourNotes: NotepadMeeting[];
  reminders: TodayReminderEntry[];
  you: YouAnswer | null;
  week: WeekView | null;
  onCloseWeek: () => void;
}

export function TodayPanel(_props: TodayPanelProps) {
  return null;
}
