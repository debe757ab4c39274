import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { actionItemUpserted, myActionItemReceived } from '../aiNotepadSlice';
import type { NotepadActionItem } from '../records/actionItemRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';

/** Marks the item as done. Returns an empty object when it was already done. */
async function send(token: string, { id }: NotepadActionItem): Promise<Partial<NotepadActionItem>> {
  try {
    return await aiNotepadService.updateActionItem(token, id, { done: true });
  } catch (failure) {
    if (failure instanceof AiNotepadApiError && failure.code === 'no_changes') return {};
    throw failure;
  }
}

/** Marks an action item as done from outside its note, for example from a chat. Rejects if the request fails. */
export const markItemDoneAsync =
  (item: NotepadActionItem): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // Repeats the request if there was no response, because the server may not have received it.
    const response = await repeatUntilKnown({
      tag: '[aiNotepad/itemDone]',
      send: () => send(getState().auth.sessionId ?? '', item),
      isWanted: stillSignedIn,
    });
    if (!stillSignedIn()) return;
    const meeting = item.meeting ?? response.meeting ?? null;
    const done: NotepadActionItem = { ...item, ...response, done: true, status: 'completed', meeting };
    dispatch(myActionItemReceived({ item: done }));
    const meetingId = item.meeting_id ?? item.meeting?.id;
    if (meetingId && getState().aiNotepad.actionItemsByMeeting[String(meetingId)]) {
      dispatch(actionItemUpserted({ meetingId, item: done }));
    }
  };
