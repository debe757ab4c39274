import { log } from '../../foundation/log/log';
import { hasBroadcastMention } from '../../foundation/messageText/mentionMarkup';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { getMentionAudience } from '../../server/chatService/composerExtras';
import { askComposerConfirm } from './composerConfirm';

const CONFIRM_ABOVE = 10;

/** Asks the user to confirm a message if it notifies many people. True when the message can be sent. */
export const confirmBroadcastIfNeeded =
  ({ roomId, body }: { roomId: number | string; body: string }): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!hasBroadcastMention(body)) return true;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const audience = await getMentionAudience(getState().auth.sessionId, roomId, body);
      if (!stillSignedIn()) return false;
      // If the user isn't allowed to send mentions such as @channel, the server refuses the message anyway. A
      // confirmation would be pointless.
      if (!audience || audience.allowed === false) return true;
      const count = Number(audience.count) || 0;
      const threshold = Number(audience.confirm_above) || CONFIRM_ABOVE;
      return count <= threshold || (await dispatch(askComposerConfirm('broadcast', count)));
    } catch (failure) {
      log.warn('[composer/mention-audience]', describeFailure(failure));
      return stillSignedIn();
    }
  };
