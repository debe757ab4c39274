import type { TodayActions, TodayPieces } from './todayActions';

const nothing = () => undefined;
const refused = async () => ({ ok: false as const, error: '' });

export function useTodayActions(_pieces: TodayPieces): TodayActions {
  return {
    decide: nothing,
    snooze: nothing,
    dismiss: nothing,
    answer: nothing,
    takeNotes: nothing,
    onActionDone: nothing,
    onOpenMeeting: nothing,
    reminderActions: { onOpen: nothing, onSnooze: nothing, onSnoozeCustom: nothing, onDone: nothing },
    onRequestLeave: refused,
    onRecognize: refused,
    onMessage: nothing,
    onStillAccurate: nothing,
    statusSuggestion: null,
  };
}
