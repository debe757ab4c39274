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

/** The result of a request that was sent from a dialog. If `error` is empty, the dialog shows its own error message. */
export type SubmitResult =
  | { ok: true }
  /** `isUnsure` is true when the response was lost. The server may have processed the request nevertheless. */
  | { ok: false; error: string; isUnsure?: boolean };

export interface EventActions {
  /** Opens a link in the app if possible, otherwise in the browser. */
  onOpen: (link: string) => void;
  /** Opens the link of an online meeting in the browser. */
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

/** A suggestion in the header of the Today panel, for example to set a status before a leave. */
export interface StatusSuggestion {
  text: string;
  /** Label of the button that calls `run`. */
  action: string;
  run: () => void;
}

export interface TodayActions {
  decide: (request: DecisionRequest, verdict: Verdict, reason: string, isFromDrawer: boolean) => void;
  snooze: (item: FocusItem, hours: number) => void;
  dismiss: (item: FocusItem, reason: string) => void;
  answer: EventActions['onAnswer'];
  takeNotes: EventActions['onNotes'];
  onActionDone: (item: NotepadActionItem) => void;
  onOpenMeeting: (id: Id) => void;
  reminderActions: ReminderActions;
  /** A retry must use the same idempotency key, so that the server creates only one request. */
  onRequestLeave: (request: LeaveRequest, idempotencyKey: string) => Promise<SubmitResult>;
  onRecognize: (recipientId: number, text: string, idempotencyKey: string) => Promise<SubmitResult>;
  onMessage: (userId: number) => void;
  onStillAccurate: (item: ReviewItem) => void;
  statusSuggestion: StatusSuggestion | null;
}

/** The state and functions of the Today panel that its actions use. */
export interface TodayPieces {
  runner: TodayRunner;
  schedule: ScheduleView | null;
  you: YouAnswer | null;
  now: number;
  /** Opens a link in the app if possible, otherwise in the browser. */
  open: (link: string) => void;
}

export interface ActionTools extends TodayPieces {
  dispatch: AppDispatch;
  getState: () => RootState;
}
