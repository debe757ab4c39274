import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { analyticsMeetingId } from '../analyticsMeetingId';
import type { ChatSection } from '../records/sharingRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { newIdempotencyKey } from '../service/newIdempotencyKey';

/** Sends of which nobody knows whether they arrived: the next attempt takes the same key, so the chat gets one message. */
const undecided = new Map<string, string>();
atSessionEnd(() => undecided.clear());

export const sendMeetingToChat =
  (meetingId: Id, roomId: Id, sections: ChatSection[]): AppThunk<Promise<boolean>> =>
  async (_dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const sent = JSON.stringify([meetingId, roomId, sections].map(String));
    const key = undecided.get(sent) ?? newIdempotencyKey();
    undecided.set(sent, key);
    try {
      const delivery = { room_id: Number(roomId), sections, client_uuid: key };
      await aiNotepadService.sendToChat(getState().auth.sessionId, meetingId, delivery);
      undecided.delete(sent);
    } catch (failure) {
      log.error('[aiNotepad/sendMeetingToChat]', failure);
      if (failure instanceof AiNotepadApiError && failure.status !== undefined) undecided.delete(sent);
      if (stillSignedIn()) showToast('ai_notepad_send_to_chat_error', 'error');
      return false;
    }
    if (stillSignedIn()) showToast('ai_notepad_send_to_chat_success', 'success');
    trackAnalyticsEvent(
      { event: 'send_to_chat', target_type: 'room', content_types: sections },
      { meeting_id: analyticsMeetingId(meetingId) },
    );
    return true;
  };
