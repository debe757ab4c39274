import { deleteMessageAsyncTarnis } from '../conversation/changes/deleteMessagesAsync';
import { recordReactionUsage } from '../conversation/reactions/reactionUsage';
import { hasReacted, undoReactionChange } from '../conversation/reactions/undoReactionChange';
import { withoutReaction, withReaction } from '../conversation/store/reactionChanges';
import { lateBound } from '../foundation/lateBound';
import { log } from '../foundation/log/log';
import { findMessageKeyByServerId } from '../foundation/messageText/findMessageKeyByServerId';
import { splitMentionTags } from '../foundation/messageText/mentionMarkup';
import { sameTextIgnoringEntities } from '../foundation/messageText/textChecks';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { announce } from '../realtime/featureHooks';
import { toServerRefusal } from '../server/chatAdapters/failures';
import type { Reaction, ThreadMessage } from '../server/chatAdapters/records';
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

/** What a thunk below works with: a message of the open thread. */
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
  /** Takes back what was shown before the server agreed. */
  undo?: () => void;
  /** For a server that gives no reason. */
  failureText?: string;
}

const attempt =
  ({ tag, ask, undo, failureText = 'something_went_wrong' }: Attempt): Done =>
  async (_dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      await ask();
      return true;
    } catch (failure) {
      log.warn(`[threads/${tag}]`, failure);
      if (!stillSignedIn()) return false;
      undo?.();
      showToast(toServerRefusal(failure).message ?? failureText, 'error');
      return false;
    }
  };

export const toggleThreadReactionAsync =
  ({ serverId, emoji }: { serverId: number; emoji: string }): Done =>
  async (dispatch, getState) => {
    const { sessionId, currentUserId: userId, conf } = getState().auth;
    const target = dispatch(selectTarget(serverId));
    if (!target || !(Number(userId) > 0) || !emoji) return false;
    const { roomId } = target.panel;
    const before = target.message.reactions;
    const isMine = hasReacted(before, emoji, Number(userId));
    const place = before.findIndex(({ key }) => key === emoji);
    const change = { messageId: target.message.id, reaction: emoji, userId };
    const after = isMine
      ? withoutReaction(before, { type: 'MESSAGE_PANEL_DELETE_REACTION', ...change })
      : withReaction(before, {
          type: 'MESSAGE_PANEL_ADD_REACTION',
          ...change,
          index: place >= 0 ? place : before.length,
          hasReaction: place >= 0,
          reactionLimitPerUser: conf.reactionLimitPerUser,
        });
    const show = (reactions: Reaction[]) => dispatch(threadsActions.reactionsChanged({ serverId, reactions }));
    show(after);
    if (!isMine) recordReactionUsage(userId, emoji);
    return dispatch(
      attempt({
        tag: 'reaction',
        ask: () =>
          isMine
            ? chatService.removeReaction(sessionId, roomId, serverId, emoji)
            : chatService.addReaction(sessionId, roomId, serverId, { emoji }),
        undo() {
          const now = dispatch(selectTarget(serverId))?.message.reactions;
          if (now) show(undoReactionChange(now, { before, after }, Number(userId)));
        },
      }),
    );
  };

export const toggleThreadSaveAsync =
  ({ serverId, save }: { serverId: number; save: boolean }): Done =>
  async (dispatch) => {
    const target = dispatch(selectTarget(serverId));
    if (!target) return false;
    const { roomId } = target.panel;
    const isDone = await dispatch(lateBound.getChatsActions().toggleSavedAsync({ roomId, serverId, save }));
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
      const answer = await chatService.translateMessage(getState().auth.sessionId, target.panel.roomId, serverId);
      const { translated, body, message } = answer ?? {};
      if (translated === false || sameTextIgnoringEntities(body, target.message.message)) {
        showToast((translated === false && message?.trim()) || 'chat_translate_same_language', 'info');
      } else translatedText = body ?? '';
    };
    await dispatch(attempt({ tag: 'translate', failureText: 'chat_translate_failed', ask }));
    if (!translatedText) return false;
    dispatch(threadsActions.messagePatched({ serverId, patch: { translatedText, translationVisible: true } }));
    return true;
  };

/** Between the translation and the text as it was written. */
export const toggleThreadTranslation =
  (serverId: number): AppThunk =>
  (dispatch) => {
    const message = dispatch(selectTarget(serverId))?.message;
    if (!message?.translatedText) return;
    const patch = { translationVisible: message.translationVisible === false };
    dispatch(threadsActions.messagePatched({ serverId, patch }));
  };

interface Edit {
  roomId: string | number;
  serverId: number;
  /** In mention markup. */
  body: string;
}

export const editThreadMessageAsync =
  ({ roomId, serverId, body }: Edit): Done =>
  async (dispatch, getState) => {
    const target = dispatch(selectTarget(serverId));
    if (!target) return false;
    const { message, mentionTags, isEdited } = target.message;
    const edited = splitMentionTags(body);
    const { mentionTags: tags } = edited;
    dispatch(threadsActions.messageEdited({ serverId, message: edited.body, mentionTags: tags }));
    return dispatch(
      attempt({
        tag: 'edit',
        ask: () => chatService.editMessage(getState().auth.sessionId, roomId, serverId, { body }),
        undo() {
          // The person may have edited it once more.
          if (dispatch(selectTarget(serverId))?.message.message !== edited.body) return;
          dispatch(threadsActions.messagePatched({ serverId, patch: { message, mentionTags, isEdited } }));
        },
      }),
    );
  };

export const deleteThreadMessageAsync =
  ({ serverId }: { serverId: number }): Done =>
  async (dispatch, getState) => {
    const target = dispatch(selectTarget(serverId));
    if (!target) return false;
    const { chatId, roomId, rootServerId, replies, replyCount, following } = target.panel;
    const messageId = findMessageKeyByServerId(getState(), chatId, serverId);
    if (messageId && getState().messages.byId.has(messageId)) {
      // The conversation shows it too, and takes it out of the thread in its turn.
      void dispatch(deleteMessageAsyncTarnis({ messageId, roomId }));
      return true;
    }
    dispatch(removeThreadReply(serverId));
    const isDone = await dispatch(
      attempt({
        tag: 'delete',
        ask: () => chatService.deleteMessage(getState().auth.sessionId, roomId, serverId),
        undo() {
          dispatch(threadsActions.repliesRestored({ rootServerId, replies, replyCount }));
          dispatch(
            updateThreadLine(chatId, rootServerId, (line) => {
              const known = line ?? { ...emptyThreadLine, replyCount: replyCount - 1, following };
              return { ...known, replyCount: known.replyCount + 1 };
            }),
          );
        },
      }),
    );
    if (isDone) void dispatch(announce('messageRemoved', { roomId, serverId, removed: null, parentThread: null }));
    return isDone;
  };
