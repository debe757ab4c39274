import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { repeatUntilKnown } from '../../server/lostAnswers/sendUntilKnown';
import { actionItemUpserted, myActionItemReceived } from '../aiNotepadSlice';
import type { NotepadActionItem } from '../records/actionItemRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';

/** Nothing when the item was done already. */
async function send(token: string, { id }: NotepadActionItem): Promise<Partial<NotepadActionItem>> {
  try {
    return await aiNotepadService.updateActionItem(token, id, { done: true });
  } catch (failure) {
    if (failure instanceof AiNotepadApiError && failure.code === 'no_changes') return {};
    throw failure;
  }
}

/**
 * For an item that is shown outside its note, in a chat or on Today. Every list that has the item shows it as done once the
 * server agrees. Rejects when it doesn't.
 */
export const markItemDoneAsync =
  (item: NotepadActionItem): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // After a lost answer it may be done already, which a second try learns.
    const answer = await repeatUntilKnown({
      tag: '[aiNotepad/itemDone]',
      send: () => send(getState().auth.sessionId ?? '', item),
      isWanted: stillSignedIn,
    });
    if (!stillSignedIn()) return;
    const meeting = item.meeting ?? answer.meeting ?? null;
    const done: NotepadActionItem = { ...item, ...answer, done: true, status: 'completed', meeting };
    dispatch(myActionItemReceived({ item: done }));
    const meetingId = item.meeting_id ?? item.meeting?.id;
    if (meetingId && getState().aiNotepad.actionItemsByMeeting[String(meetingId)]) {
      dispatch(actionItemUpserted({ meetingId, item: done }));
    }
  };
