import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { schedulingFinished } from '../composerSlice';
import { clearDraft } from '../send/draftActions';
import { clientUuidFor } from '../send/returnedMessage';
import { returnForResend } from '../send/returnToComposer';
import { deleteSavedSend, saveSend } from '../unsent/savedSends';
import { scheduleMessageAsync } from './scheduledActions';

interface DraftToSchedule {
  chatId: string;
  roomId: number;
  html: string;
  sendAtMs: number | null;
  /** Called when scheduling begins. Must clear the composer. */
  onTaken: () => void;
}

/**
 * Schedules a chat's draft and clears the composer immediately. Returns false if this fails, for example because the
 * server refuses the message. The text is then back in the composer.
 */
export const scheduleDraft =
  ({ chatId, roomId, html, sendAtMs, onTaken }: DraftToSchedule): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const isUnderWay = () => getState().composer.scheduling[chatId]?.submitting === true;
    if (isUnderWay()) return false;
    const { chats, sendBar } = getState();
    const { multimediaMessageBody: files = [], replyMessageBody: reply = null } = chats.byId.get(chatId) ?? {};
    const refuse = (key: string) => {
      dispatch(schedulingFinished({ chatId, error: translator.__(key) }));
      return false;
    };
    if (files.length > 0) return refuse('chat_schedule_text_only');
    if (sendBar.isImportantMsg || sendBar.isReadReceipt) return refuse('chat_schedule_no_ack');

    const { body: message } = editorHtmlToMarkup(html);
    const parentMessageId = reply?.serverId ?? null;
    const stillSignedIn = whileSignedIn(getState);
    const scheduling = dispatch(
      scheduleMessageAsync({ chatId, roomId, body: message, sendAtMs: sendAtMs ?? Number.NaN, parentMessageId }),
    );
    // If the text or the time is invalid, no request is sent and the draft stays in the composer.
    if (!isUnderWay()) return scheduling;
    const args = { chatId, teamId: roomId, message, parentMessageId, reply };
    const clientUuid = clientUuidFor(args);
    saveSend(args, { clientUuid, createdAt: Date.now() }, 'held');
    onTaken();
    dispatch(clearDraft(chatId));
    const isScheduled = await scheduling;
    if (!stillSignedIn()) return isScheduled;
    if (!isScheduled) dispatch(returnForResend(args, clientUuid));
    deleteSavedSend(clientUuid, args);
    return isScheduled;
  };
