/*
 * Posts chosen sections of a note to a chat room. The steps depend on their order: unsaved outline
 * changes are flushed, then the delivery is sent through `sendOnce`, and only then are the success
 * toast and the analytics event issued. A failure in either of the first two steps is logged and
 * gives false instead of a rejection.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { analyticsMeetingId } from '../analyticsMeetingId';
import type { ChatSection } from '../records/sharingRecords';
import { flushOutlineSave } from '../saving/saveOutline';
import { aiNotepadService } from '../service/aiNotepadService';
import { sendOnce } from '../service/sendOnce';

export const sendMeetingToChat =
  (meetingId: Id, roomId: Id, sections: ChatSection[]): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      // The server posts the outline that it has stored, so unsent changes must be saved first.
      await dispatch(flushOutlineSave(meetingId));
      // The request takes a numeric room ID, so '12' becomes 12. The same object goes into the
      // `sendOnce` identity and the request body, which keeps the two in step.
      const delivery = { room_id: Number(roomId), sections };
      // Note, room and sections together identify the delivery, and the key received for them is
      // sent as `client_uuid`.
      await sendOnce(['chat', String(meetingId), delivery], (key) =>
        aiNotepadService.sendToChat(getState().auth.sessionId, meetingId, { ...delivery, client_uuid: key }),
      );
    } catch (failure) {
      log.error('[aiNotepad/sendMeetingToChat]', failure);
      if (stillSignedIn()) showToast('ai_notepad_send_to_chat_error', 'error');
      return false;
    }
    if (stillSignedIn()) showToast('ai_notepad_send_to_chat_success', 'success');
    // Recorded for each successful delivery, even if the user has signed out since and sees no
    // toast.
    trackAnalyticsEvent(
      { event: 'send_to_chat', target_type: 'room', content_types: sections },
      { meeting_id: analyticsMeetingId(meetingId) },
    );
    return true;
  };
