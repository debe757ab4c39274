import { endWriting } from '../../foundation/inputGuard/writing';
import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { closeEditMessageModal } from '../../modals/editMessageModal';
import type { RealtimeEvents } from '../../realtime/featureHooks';
import { readReplyDraft } from '../../threads/replyDrafts';
import { selectThreadPanel } from '../../threads/threadsSelectors';
import { returnToComposer } from '../send/returnToComposer';
import { placeKeyOf, threadDraftKeyOf } from '../send/sendPlace';
import { draftHtmlOf } from '../unsent/savedDrafts';
import { unfinishedEdits } from './unfinishedEdits';

/**
 * Called when a message is deleted. Closes its editor. If somebody else has deleted the message, the user's unfinished
 * edit is moved to the composer.
 */
export const returnEditToComposer =
  ({ roomId, serverId, removed, isOwn }: RealtimeEvents['messageRemoved']): AppThunk =>
  (dispatch, getState) => {
    const { editMessageData: edited } = getState().modals.editMessageModal;
    // If the chat hasn't loaded the deleted reply, `removed` is null. The open editor still has the reply's IDs.
    const isReply = edited?.serverId === serverId && String(edited.teamId) === String(roomId);
    const { id, chatId } = removed ?? (isReply ? edited : {});
    const account = selectAccountKey(getState());
    if (!id || !account) return;
    const kept = unfinishedEdits.read(account, id);
    unfinishedEdits.keep(account, id, null);
    if (edited?.id === id) dispatch(closeEditMessageModal());
    if (!kept || isOwn) return;
    const threadRootId = removed ? null : selectThreadPanel(getState())?.rootServerId;
    const place = { chatId, teamId: Number(roomId), threadRootId };
    const draftKey = threadDraftKeyOf(placeKeyOf(place));
    const draft = draftKey ? dispatch(readReplyDraft(draftKey)) : chatId && draftHtmlOf(getState(), chatId);
    dispatch(returnToComposer({ ...place, message: editorHtmlToMarkup(kept.html).body }));
    // The next letters also go to the composer. With an earlier draft, they are ignored until the user clicks, because
    // Enter would send this draft too.
    if (edited?.id === id && !draft) endWriting();
    showToast('chat_original_message_deleted', 'warning');
  };
