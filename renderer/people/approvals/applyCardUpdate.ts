/*
 * Puts a card sent by the server into the message that holds it. Answers to the user's own
 * decisions and updates from elsewhere share this path, so either can remove an outdated error.
 */
import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk } from '../../foundation/store/store';
import type { Card } from '../../server/chatAdapters/records';
import { toCard } from '../../server/chatAdapters/toCard';
import { cardErrorCleared } from './approvalCardsSlice';

export const patchMessageCard =
  (roomId: number, serverId: number, card: Card): AppThunk =>
  (dispatch, getState) => {
    const message = findMessageByServerId(getState(), roomId, serverId);
    // The message may not be in the store. The error is still cleared below, since it is kept by
    // card ID.
    if (message) dispatch(updateMessage({ id: message.id, card }));
    if (card.status !== 'pending') dispatch(cardErrorCleared(card.id));
  };

/** Called when the server reports a decision about an approval card, made by another user or on another device. */
export const applyCardUpdate =
  (roomId: number | string, serverId: number, payload: unknown): AppThunk =>
  (dispatch) => {
    // A payload that yields no card is ignored.
    const card = toCard(payload);
    if (card && Number.isFinite(Number(roomId))) dispatch(patchMessageCard(Number(roomId), serverId, card));
  };
