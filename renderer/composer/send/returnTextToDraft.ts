import { updateChat } from '../../chats/lifecycle/chatUpdates';
import type { AppThunk } from '../../foundation/store/store';
import type { AttachmentItem, Message } from '../../server/chatAdapters/records';
import { draftHandedOff } from '../composerSlice';
import { markDraftUnsaved, scheduleDraftSave } from '../drafts/serverDrafts';
import { draftFields } from '../drafts/showDraftPreview';
import { draftHtmlOf, forgetTyped, saveChatDraft } from '../unsent/savedDrafts';
import { fileKeyOf } from '../unsent/savedFiles';

interface Written {
  chatId: string;
  html: string;
  items?: readonly AttachmentItem[];
  reply?: Message | null;
}

/** Adds a text and files to a chat's draft. The text is inserted before the existing text. */
export const prependToDraft =
  ({ chatId, html, items = [], reply = null }: Written): AppThunk =>
  (dispatch, getState) => {
    const { teamId, multimediaMessageBody: picked = [], replyMessageBody } = getState().chats.byId.get(chatId) ?? {};
    const now = draftHtmlOf(getState(), chatId);
    const keys = picked.map(({ fileObj }) => fileKeyOf(fileObj));
    forgetTyped(chatId);
    dispatch(
      updateChat({
        id: chatId,
        ...draftFields(teamId, html && now && html !== now ? `${html}<br>${now}` : html || now),
        multimediaMessageBody: [...picked, ...items.filter(({ fileObj }) => !keys.includes(fileKeyOf(fileObj)))],
        replyMessageBody: replyMessageBody ?? reply,
      }),
    );
    dispatch(saveChatDraft(chatId));
    // If the chat is open, its composer must be told to show the new draft.
    if (getState().navigation.selectedChatId === chatId) dispatch(draftHandedOff(chatId));
  };

/** Puts an unsent message back into its chat's draft, and saves the draft on the server. */
export const returnTextToDraft =
  (written: Written): AppThunk =>
  (dispatch, getState) => {
    const { chatId } = written;
    const roomId = getState().chats.byId.get(chatId)?.teamId;
    // Sending has deleted the draft from the server, so it must be saved there again.
    dispatch(markDraftUnsaved(roomId));
    dispatch(prependToDraft(written));
    dispatch(scheduleDraftSave({ chatId, roomId, html: draftHtmlOf(getState(), chatId) }));
  };
