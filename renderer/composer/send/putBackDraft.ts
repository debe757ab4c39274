import { updateChat } from '../../chats/lifecycle/chatUpdates';
import type { AppThunk } from '../../foundation/store/store';
import type { AttachmentItem, Message } from '../../server/chatAdapters/records';
import { draftHandedOff } from '../composerSlice';
import { draftHtmlOf, forgetTyped, keepDraft } from '../kept/keptDrafts';
import { fileKeyOf } from '../kept/keptFiles';

interface Written {
  chatId: string;
  /** HTML of the composer. */
  html: string;
  items?: readonly AttachmentItem[];
  reply?: Message | null;
}

/** Gives the person back what was not sent: into the chat's draft, before what they have written there since. */
export const putBackDraft =
  ({ chatId, html, items = [], reply = null }: Written): AppThunk =>
  (dispatch, getState) => {
    const { multimediaMessageBody: picked = [], replyMessageBody } = getState().chats.byId.get(chatId) ?? {};
    const now = draftHtmlOf(getState(), chatId);
    const keys = picked.map(({ fileObj }) => fileKeyOf(fileObj));
    forgetTyped(chatId);
    dispatch(
      updateChat({
        id: chatId,
        messageBody: html && now && html !== now ? `${html}<br>${now}` : html || now,
        multimediaMessageBody: [...picked, ...items.filter(({ fileObj }) => !keys.includes(fileKeyOf(fileObj)))],
        replyMessageBody: replyMessageBody ?? reply,
      }),
    );
    dispatch(keepDraft(chatId));
    // Its composer shows what it was told last.
    if (getState().navigation.selectedChatId === chatId) dispatch(draftHandedOff(chatId));
  };
