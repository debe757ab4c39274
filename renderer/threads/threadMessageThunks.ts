/*
 * Carries out what a user does with one message of the open thread: reacting, saving, translating,
 * editing and deleting. Apart from editing, each action first looks the message up in the open
 * panel and does nothing when it isn't there. Reactions, saving and edits are handed to thunks
 * shared with other views, while translation runs its request through a wrapper that turns errors
 * into a toast. Deletion changes the screen first and puts the reply back if the server says no.
 */
import { deleteMessageAsyncTarnis, deleteOnServer } from '../conversation/changes/deleteMessagesAsync';
import { editText } from '../conversation/changes/editMessageAsyncTarnis';
import { hasReacted } from '../conversation/reactions/hasReacted';
import { changeReaction } from '../conversation/reactions/messageReactions';
import { lateBound } from '../foundation/lateBound';
import { log } from '../foundation/log/log';
import { findMessageKeyByServerId } from '../foundation/messageText/findMessageKeyByServerId';
import { sameTextIgnoringEntities } from '../foundation/messageText/textChecks';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { toServerRefusal } from '../server/chatAdapters/failures';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { chatService } from '../server/chatService/chatService';
import { removeThreadReply } from './threadEvents';
import { selectThreadPanel } from './threadsSelectors';
import { findThreadMessage, type ThreadPanel, threadsActions } from './threadsSlice';
import { emptyThreadLine, updateThreadLine } from './updateThreadLine';

type Done = AppThunk<Promise<boolean>>;

interface Target {
  panel: ThreadPanel;
  message: ThreadMessage;
}

/** Returns a message and its thread. Null when the open thread doesn't contain the message. */
const selectTarget =
  (serverId: number): AppThunk<Target | null> =>
  (_dispatch, getState) => {
    const panel = selectThreadPanel(getState());
    const message = findThreadMessage(panel, serverId);
    return panel && message ? { panel, message } : null;
  };

interface Attempt {
  tag: string;
  ask: () => Promise<unknown>;
  /** Translation key of the text that is shown if the server doesn't explain its error. */
  failureText?: string;
}

const attempt =
  ({ tag, ask, failureText = 'something_went_wrong' }: Attempt): Done =>
  async (_dispatch, getState) => {
    // Created before the request, so that it refers to the session that started it. An error that
    // arrives after the user has signed out is logged but shows no toast.
    const stillSignedIn = whileSignedIn(getState);
    try {
      await ask();
      return true;
    } catch (failure) {
      log.warn(`[threads/${tag}]`, failure);
      if (!stillSignedIn()) return false;
      showToast(toServerRefusal(failure).message ?? failureText, 'error');
      return false;
    }
  };

export const toggleThreadReactionAsync =
  ({ serverId, emoji }: { serverId: number; emoji: string }): Done =>
  async (dispatch, getState) => {
    const person = Number(getState().auth.currentUserId);
    const target = dispatch(selectTarget(serverId));
    // `Number` gives NaN for a missing user ID. `!(person > 0)` rejects NaN as well as 0, which
    // `person <= 0` would let through.
    if (!target || !(person > 0) || !emoji) return false;
    const { panel, message } = target;
    // The direction comes from the current reactions: if user 7 is already listed under the emoji,
    // `isAdded` is false and the reaction is taken away.
    const isAdded = !hasReacted(message.reactions, emoji, person);
    return dispatch(changeReaction({ roomId: panel.roomId, serverId, reaction: emoji, isAdded }));
  };

export const toggleThreadSaveAsync =
  ({ serverId, save }: { serverId: number; save: boolean }): Done =>
  async (dispatch) => {
    const target = dispatch(selectTarget(serverId));
    if (!target) return false;
    const { roomId } = target.panel;
    const isDone = await dispatch(lateBound.getChatsActions().toggleSavedAsync({ roomId, serverId, save }));
    // The thread keeps its own copy of the message, so it needs this patch. A failed save leaves
    // the old mark in place.
    if (isDone) dispatch(threadsActions.messagePatched({ serverId, patch: { saved: save } }));
    return isDone;
  };

export const translateThreadMessageAsync =
  ({ serverId }: { serverId: number }): Done =>
  async (dispatch, getState) => {
    const target = dispatch(selectTarget(serverId));
    if (!target) return false;
    let translatedText = '';
    const ask = async () => {
      const response = await chatService.translateMessage(getState().auth.sessionId, target.panel.roomId, serverId);
      const { translated, body, message } = response ?? {};
      // In this case `translatedText` stays empty, so the thunk later returns false although the
      // request itself succeeded.
      if (translated === false || sameTextIgnoringEntities(body, target.message.message)) {
        showToast((translated === false && message?.trim()) || 'chat_translate_same_language', 'info');
      } else translatedText = body ?? '';
    };
    await dispatch(attempt({ tag: 'translate', failureText: 'chat_translate_failed', ask }));
    // If the message was edited while it was being translated, the translation belongs to the old text and is not
    // shown.
    const isCorrected = dispatch(selectTarget(serverId))?.message.message !== target.message.message;
    // A failed request also ends here, with an empty text. If the thread was closed meanwhile, the
    // lookup gives undefined, which counts as a changed message.
    if (!translatedText || isCorrected) return false;
    dispatch(threadsActions.messagePatched({ serverId, patch: { translatedText, translationVisible: true } }));
    return true;
  };

export const toggleThreadTranslation =
  (serverId: number): AppThunk =>
  (dispatch) => {
    const message = dispatch(selectTarget(serverId))?.message;
    if (!message?.translatedText) return;
    // An undefined `translationVisible` counts as visible, so the first toggle hides the
    // translation.
    const patch = { translationVisible: message.translationVisible === false };
    dispatch(threadsActions.messagePatched({ serverId, patch }));
  };

interface Edit {
  roomId: string | number;
  serverId: number;
  /** The new text, with mentions as markup. */
  body: string;
}

export const editThreadMessageAsync = (edit: Edit): Done => editText(edit);

export const deleteThreadMessageAsync =
  ({ serverId }: { serverId: number }): Done =>
  async (dispatch, getState) => {
    const target = dispatch(selectTarget(serverId));
    if (!target) return false;
    const { chatId, roomId, rootServerId, replyCount, following } = target.panel;
    const messageId = findMessageKeyByServerId(getState(), chatId, serverId);
    // A key alone isn't enough: the message must also be loaded in the store for the
    // conversation's own deletion to be used.
    if (messageId && getState().messages.byId.has(messageId)) {
      // The message is shown in the conversation too. Deleting it there also removes it from the thread.
      void dispatch(deleteMessageAsyncTarnis({ messageId, roomId }));
      return true;
    }
    const { message } = target;
    dispatch(removeThreadReply(serverId));
    if (await dispatch(deleteOnServer(roomId, serverId, null))) return true;
    // `rootServerId` and `message` were read before the removal, so the reply returns to its own
    // thread even if another one is open by now.
    dispatch(threadsActions.replyRestored({ rootServerId, reply: message }));
    dispatch(
      updateThreadLine(chatId, rootServerId, (line) => {
        // `replyCount` was read before the removal. Without a line, a thread of 2 replies starts
        // from 1 here, and the addition below makes it 2 again.
        const known = line ?? { ...emptyThreadLine, replyCount: replyCount - 1, following };
        return { ...known, replyCount: known.replyCount + 1 };
      }),
    );
    return false;
  };
