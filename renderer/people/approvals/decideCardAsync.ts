import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import type { Card } from '../../server/chatAdapters/records';
import { toCard } from '../../server/chatAdapters/toCard';
import { isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { patchMessageCard } from './applyCardUpdate';
import { decideFinished, decideRefused, decideStarted } from './approvalCardsSlice';

interface CardDecision {
  roomId: number | string;
  serverId: number | string;
  cardId: number;
  verdict: string;
}

/**
 * Returns the card as it is after a failed request, or null if that is unknown. If the response was lost, only the card
 * shows whether the server has saved the decision, so the card is loaded again.
 */
async function cardAfterFailure(failure: unknown, token: Token, room: number, message: number): Promise<Card | null> {
  const card = isPayload(failure) ? failure.card : null;
  if (card != null || isRefused(failure)) return toCard(card);
  return toCard((await chatService.readOneMessage(token, room, message).catch(() => null))?.card);
}

/** Sends a decision about an approval card. Resolves to true when the server has accepted it. */
export const decideCardAsync =
  ({ roomId, serverId, cardId, verdict }: CardDecision): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const [room, message] = [Number(roomId), Number(serverId)];
    const isBusy = getState().approvalCards.busy.includes(cardId);
    if (!Number.isFinite(room) || !Number.isFinite(message) || isBusy) return false;
    const stillSignedIn = whileSignedIn(getState);
    const refuse = (reason?: string | null) =>
      dispatch(decideRefused({ cardId, message: reason ?? translator.__('chat_card_decide_failed') }));
    dispatch(decideStarted(cardId));
    const token = getState().auth.sessionId;
    try {
      const response = await chatService.decideCard(token, cardId, verdict);
      if (!stillSignedIn()) return false;
      const card = toCard(response?.card);
      if (card) dispatch(patchMessageCard(room, message, card));
      if (!response || response.success === false) {
        refuse(response?.message);
        return false;
      }
      if (response.message) showToast(response.message, 'success');
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return false;
      log.warn('[approvalCards/decide]', describeFailure(failure), `card ${cardId}`);
      const { message: reason } = toServerRefusal(failure);
      const card = await cardAfterFailure(failure, token, room, message);
      if (!stillSignedIn()) return false;
      if (card) dispatch(patchMessageCard(room, message, card));
      // If the card already shows a decision, this is not an error: another user was faster, or only the response was
      // lost.
      if (!card || card.status === 'pending') refuse(reason);
      else if (reason) showToast(reason, 'info');
      return false;
    } finally {
      if (stillSignedIn()) dispatch(decideFinished(cardId));
    }
  };
