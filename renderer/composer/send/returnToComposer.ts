import { markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { returnToReplyBox } from '../../threads/replyDrafts';
import { makeAttachmentPreview } from '../attachments/makeAttachmentPreview';
import { hasLeftChat, saveForLeftChat } from '../drafts/leftRooms';
import { restoreAckSettings } from './draftActions';
import { rememberReturnedMessage } from './returnedMessage';
import { returnTextToDraft } from './returnTextToDraft';
import type { SendArguments } from './SendArguments';
import { placeKeyOf, threadDraftKeyOf } from './sendPlace';

/** Puts an unsent message back into the composer of its chat, or into the reply box of its thread. */
export const returnToComposer =
  (args: SendArguments, reason?: string | null): AppThunk =>
  (dispatch, getState) => {
    const { chatId, message = '', attachments = [], reply, alsoSendToChannel } = args;
    const items = attachments.map(makeAttachmentPreview);
    const draftKey = threadDraftKeyOf(placeKeyOf(args));
    if (draftKey) dispatch(returnToReplyBox({ draftKey, text: message, items, alsoSendToChannel, reason }));
    if (hasLeftChat(getState(), chatId)) saveForLeftChat(getState(), chatId, draftKey ? '' : message);
    if (draftKey || !chatId) return;
    dispatch(returnTextToDraft({ chatId, html: markupToEditorHtml(message), items, reply }));
    if (getState().navigation.selectedChatId === chatId) dispatch(restoreAckSettings(chatId));
  };

/**
 * Like `returnToComposer`, but the message keeps its ID if the user sends it again unchanged. The server then doesn't
 * store it twice.
 */
export const returnForResend =
  (args: SendArguments, clientUuid: string, reason?: string | null): AppThunk =>
  (dispatch) => {
    rememberReturnedMessage(clientUuid, args);
    dispatch(returnToComposer(args, reason));
  };
