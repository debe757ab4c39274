import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { toCard } from '../../server/chatAdapters/toCard';
import { isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { patchMessageCard } from './applyCardUpdate';
import { decideFinished, decideRefused, decideStarted } from './approvalCardsSlice';

interface CardDecision {
  roomId: number | string;
  serverId: number | string;
  cardId: number;
  verdict: string;
}

/** Resolves to whether the server agreed. */
export const decideCardAsync =
  ({ roomId, serverId, cardId, verdict }: CardDecision): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const [room, message] = [Number(roomId), Number(serverId)];
    const isBusy = getState().approvalCards.busy.includes(cardId);
    if (!Number.isFinite(room) || !Number.isFinite(message) || isBusy) return false;
    const stillSignedIn = whileSignedIn(getState);
    const refuse = (reason: string | null) =>
      dispatch(decideRefused({ cardId, message: reason ?? translator.__('chat_card_decide_failed') }));
    dispatch(decideStarted(cardId));
    try {
      const answer = await chatService.decideCard(getState().auth.sessionId, cardId, verdict);
      if (!stillSignedIn()) return false;
      if (!answer) {
        refuse(null);
        return false;
      }
      const card = toCard(answer.card);
      if (card) dispatch(patchMessageCard(room, message, card));
      if (answer.message) showToast(answer.message, 'success');
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return false;
      log.warn('[approvalCards/decide]', describeFailure(failure), `card ${cardId}`);
      const { message: reason } = toServerRefusal(failure);
      const card = toCard(isPayload(failure) ? failure.card : null);
      if (card) dispatch(patchMessageCard(room, message, card));
      // Somebody was faster: the card says who, and nothing went wrong.
      if (!card || card.status === 'pending') refuse(reason);
      else if (reason) showToast(reason, 'info');
      return false;
    } finally {
      if (stillSignedIn()) dispatch(decideFinished(cardId));
    }
  };
