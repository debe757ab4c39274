import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { showToast } from '../../foundation/utils/showToast';
import { closeEditMessageModal } from '../../modals/editMessageModal';
import type { RealtimeEvents } from '../../realtime/featureHooks';
import { keptEdits } from './keptEdits';

/** A message is gone while it was being corrected: the words are the person's, and have no place any more. */
export const handBackEdit =
  ({ roomId, serverId, removed }: RealtimeEvents['messageRemoved']): AppThunk =>
  (dispatch, getState) => {
    const { editMessageData: edited } = getState().modals.editMessageModal;
    // A reply may be known to its thread alone.
    const isReply = edited?.serverId === serverId && String(edited.teamId) === String(roomId);
    const id = removed?.id ?? (isReply ? edited.id : null);
    const account = selectAccountKey(getState());
    if (!id || !account) return;
    const kept = keptEdits.read(account, id);
    keptEdits.keep(account, id, null);
    if (edited?.id === id) dispatch(closeEditMessageModal());
    if (!kept) return;
    const copy = () => void copyToClipboard(editorHtmlToMarkup(kept.html).text);
    const action = { label: 'chat_copy_text', onClick: copy };
    showToast('chat_original_message_deleted', 'warning', { autoClose: false, action });
  };
