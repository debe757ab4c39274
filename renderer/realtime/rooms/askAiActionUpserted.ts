/*
 * Puts the action request from an event on the AI message it belongs to. The message is looked up
 * by its server ID within the event's room. If the ID or the request can't be read, or the message
 * isn't found, nothing changes.
 */
import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import { toActionRequest } from '../../server/chatAdapters/aiAffordances';
import { numberOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { eventRoomId } from './eventIds';

/** Handles a request of Ask AI for permission to do something, or somebody's decision about such a request. */
export const askAiActionUpserted =
  (payload: Payload): AppThunk =>
  (dispatch, getState) => {
    const messageId = numberOrNull(payload.message_id);
    const actionRequest = toActionRequest(payload.action_request);
    if (messageId === null || !actionRequest) return;
    const message = findMessageByServerId(getState(), eventRoomId(payload), messageId);
    if (!message) return;
    // The spread keeps the message's other affordances and also works if it has none yet.
    dispatch(updateMessage({ id: message.id, aiAffordances: { ...message.aiAffordances, actionRequest } }));
  };
