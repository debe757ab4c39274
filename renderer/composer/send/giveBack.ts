import { markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { returnToReplyBox } from '../../threads/replyDrafts';
import { makeAttachmentPreview } from '../attachments/makeAttachmentPreview';
import { isGoneChat, keepForGoneChat } from '../drafts/leftRooms';
import { restoreSwitches } from './draftActions';
import { putBackDraft } from './putBackDraft';
import type { SendArguments } from './SendArguments';
import { placeKeyOf, threadDraftKeyOf } from './sendPlace';
import { rememberTakenBack } from './takenBack';

/** Puts an unsent message back into the composer of its chat, or into the reply box of its thread. */
export const putBack =
  (args: SendArguments, reason?: string | null): AppThunk =>
  (dispatch, getState) => {
    const { chatId, message = '', attachments = [], reply, alsoSendToChannel } = args;
    const items = attachments.map(makeAttachmentPreview);
    const draftKey = threadDraftKeyOf(placeKeyOf(args));
    if (draftKey) dispatch(returnToReplyBox({ draftKey, text: message, items, alsoSendToChannel, reason }));
    if (isGoneChat(getState(), chatId)) keepForGoneChat(getState(), chatId, draftKey ? '' : message);
    if (draftKey || !chatId) return;
    dispatch(putBackDraft({ chatId, html: markupToEditorHtml(message), items, reply }));
    if (getState().navigation.selectedChatId === chatId) dispatch(restoreSwitches(chatId));
  };

/**
 * Like `putBack`, but the message keeps its ID if the user sends it again unchanged. The server then doesn't store it
 * twice.
 */
export const giveBack =
  (args: SendArguments, clientUuid: string, reason?: string | null): AppThunk =>
  (dispatch) => {
    rememberTakenBack(clientUuid, args);
    dispatch(putBack(args, reason));
  };
