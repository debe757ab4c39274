import type { NotepadActionItem } from '../../aiNotepad/records/actionItemRecords';
import type { RemindPreset } from '../../conversation/menu/remindPresets';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import type {
  DecisionRequest,
  FocusItem,
  LeaveRequest,
  ReviewItem,
  ScheduleEvent,
  ScheduleInvite,
  YouAnswer,
} from '../homeSchemas';
import type { ScheduleView, TodayReminderEntry } from '../todayModel';
import type { TodayRunner } from '../useTodayRunner';

export type Verdict = 'approve' | 'reject';

/** What a dialog is told that has sent something; without words of the server it has its own. */
export type DialogAnswer =
  | { ok: true }
  /** `isUnsure`: the answer was lost, and the server may have it all the same. */
  | { ok: false; error: string; isUnsure?: boolean };

/** What one can do with an event of the day. */
export interface EventActions {
  /** In the window, where the link leads to something of it. */
  onOpen: (link: string) => void;
  /** In the browser. */
  onJoin: (link: string) => void;
  onAnswer: (event: ScheduleEvent | ScheduleInvite, state: string) => void;
  onNotes: (event: ScheduleEvent) => void;
}

export interface ReminderActions {
  onOpen: (entry: TodayReminderEntry) => void;
  onSnooze: (entry: TodayReminderEntry, preset: RemindPreset['preset']) => void;
  onSnoozeCustom: (entry: TodayReminderEntry) => void;
  onDone: (entry: TodayReminderEntry) => void;
}

/** Offered above the day, as setting a status before a leave. */
export interface StatusSuggestion {
  text: string;
  /** The button's label. */
  action: string;
  run: () => void;
}

/** What the person can do on Today. */
export interface TodayActions {
  decide: (request: DecisionRequest, verdict: Verdict, reason: string, isFromDrawer: boolean) => void;
  snooze: (item: FocusItem, hours: number) => void;
  dismiss: (item: FocusItem, reason: string) => void;
  answer: EventActions['onAnswer'];
  takeNotes: EventActions['onNotes'];
  onActionDone: (item: NotepadActionItem) => void;
  onOpenMeeting: (id: Id) => void;
  reminderActions: ReminderActions;
  /** The key names the request over all its tries, so that a repeated one files no second leave. */
  onRequestLeave: (request: LeaveRequest, idempotencyKey: string) => Promise<DialogAnswer>;
  onRecognize: (recipientId: number, text: string, idempotencyKey: string) => Promise<DialogAnswer>;
  onMessage: (userId: number) => void;
  onStillAccurate: (item: ReviewItem) => void;
  statusSuggestion: StatusSuggestion | null;
}

/** What the actions work with. */
export interface TodayPieces {
  runner: TodayRunner;
  schedule: ScheduleView | null;
  you: YouAnswer | null;
  now: number;
  /** Opens a link in the window, or else in the browser. */
  open: (link: string) => void;
}

export interface ActionTools extends TodayPieces {
  dispatch: AppDispatch;
  getState: () => RootState;
}
