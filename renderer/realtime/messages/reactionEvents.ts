/*
 * Brings changed reactions into the stored message. An event that carries a list of reactions is
 * merged and written at once; any other event makes the page load the message again, and the
 * loaded reactions then go through the same patch. Loading is limited to messages that the page
 * holds, either in the store or in the open thread.
 */
import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import { log } from '../../foundation/log/log';
import { readLatest, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { mergeReactions } from '../../server/chatAdapters/reactions';
import type { ThreadMessage } from '../../server/chatAdapters/records';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { readOneMessage } from '../../server/chatService/messages';
import { safely } from '../safely';
import { addressOf, patchMessage } from './messageChanges';

/**
 * Without an open thread panel, the root is undefined and there are no replies, so the result is
 * false.
 */
function isInOpenThread({ threads }: RootState, serverId: number): boolean {
  const { root, replies = [] } = threads?.panel ?? {};
  return root?.serverId === serverId || replies.some((reply: ThreadMessage) => reply.serverId === serverId);
}

const applyReactions = (roomId: number, serverId: number, reactions: unknown[]) =>
  patchMessage(roomId, serverId, { reactions: mergeReactions(reactions) });

/** Loads the reactions of a message again. Does nothing if the page hasn't loaded the message. */
const rereadReactions =
  (roomId: number, serverId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    const isShown = findMessageByServerId(state, roomId, serverId) || isInOpenThread(state, serverId);
    if (!isShown || !state.auth.sessionId) return;
    // Created before the request starts, so that a sign-out during the wait is noticed when the
    // answer arrives.
    const stillSignedIn = whileSignedIn(getState);
    try {
      await readLatest(`reactions ${roomId}:${serverId}`, getState, async () => {
        const message = await readOneMessage(getState().auth.sessionId, roomId, serverId);
        // An answer without a list of reactions leaves the stored ones as they are.
        if (!Array.isArray(message?.reactions) || !stillSignedIn()) return;
        dispatch(applyReactions(roomId, serverId, message.reactions));
      });
    } catch (failure) {
      // The failure ends here, because the event handlers don't wait for the promise and couldn't
      // handle a rejection.
      log.warn('[tarnisRealtime/messageReacted] reactions re-read failed', failure);
    }
  };

export const messageReacted = safely('messageReacted', (payload: Payload): AppThunk => {
  return (dispatch) => {
    const address = addressOf(payload);
    if (!address) return;
    const { roomId, serverId } = address;
    const { reactions } = payload;
    // An empty list is applied as well, without a request. Only a missing or malformed list leads
    // to a load.
    if (Array.isArray(reactions)) dispatch(applyReactions(roomId, serverId, reactions));
    else dispatch(rereadReactions(roomId, serverId));
  };
});

/**
 * Handles a changed reaction to a message with very many reactions. The event doesn't contain the reactions, so they
 * are loaded.
 */
export const messageReactionsCounted = safely('messageReactionsCounted', (payload: Payload): AppThunk => {
  return (dispatch) => {
    const address = addressOf(payload);
    if (address) dispatch(rereadReactions(address.roomId, address.serverId));
  };
});
