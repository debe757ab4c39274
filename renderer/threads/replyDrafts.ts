import { currentAccountKey } from '../composer/unsent/composerDb';
import { saveReplyBox } from '../composer/unsent/saveReplyBox';
import { lateBound } from '../foundation/lateBound';
import type { AppThunk } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { showToast } from '../foundation/utils/showToast';
import type { AttachmentItem } from '../server/chatAdapters/records';
import { readThreadDrafts, writeThreadDraft } from './threadDrafts';
import { isThreadPanelVisible, replyDraftKey, selectReplyBox, selectThreadPanel } from './threadsSelectors';
import { type ThreadPanel, threadsActions } from './threadsSlice';

const KEPT_NOTICE_MS = 10_000;

/**
 * Returns the text that the user has typed, with mentions as markup. The saved draft can begin with an earlier reply
 * that could not be sent. That reply is left out, because the reply box inserts it separately.
 */
export const readReplyDraft =
  (draftKey: string): AppThunk<string> =>
  (_dispatch, getState) => {
    const body = readThreadDrafts(currentAccountKey(), Date.now())[draftKey]?.body ?? '';
    const { returnedText } = selectReplyBox(getState(), draftKey);
    return returnedText && body.startsWith(returnedText) ? body.slice(returnedText.length).trimStart() : body;
  };

export const saveReplyDraft =
  (draftKey: string, typed: string, account = currentAccountKey()): AppThunk =>
  (_dispatch, getState) => {
    const { returnedText } = selectReplyBox(getState(), draftKey);
    const body = [returnedText, typed].filter((text) => text?.trim()).join('\n');
    writeThreadDraft(account, draftKey, body);
  };

/** Adds words to the draft of a reply whose thread is closed. */
export const appendToReplyDraft =
  (draftKey: string, words: string): AppThunk =>
  (dispatch) =>
    dispatch(saveReplyDraft(draftKey, `${dispatch(readReplyDraft(draftKey)).trimEnd()} ${words}`.trim()));

/** Stores the files of a reply box, so that they are still there after the page was reloaded. */
export const setReplyFiles =
  (draftKey: string, files: AttachmentItem[]): AppThunk =>
  (dispatch) => {
    dispatch(threadsActions.boxFilesChanged({ draftKey, files }));
    saveReplyBox(draftKey, files);
  };

/** Deletes the draft of a reply, including the text and files of earlier replies that could not be sent. */
export const discardReplyDraft =
  (draftKey: string): AppThunk =>
  (dispatch) => {
    dispatch(threadsActions.boxTextTaken(draftKey));
    dispatch(threadsActions.sendErrorCleared(draftKey));
    dispatch(setReplyFiles(draftKey, []));
    dispatch(saveReplyDraft(draftKey, ''));
  };

interface UnsentReply {
  draftKey: string;
  text: string;
  items: readonly AttachmentItem[];
  alsoSendToChannel?: boolean;
  /**
   * Why the server refused the reply. Null if sending failed for another reason, and undefined if there is no error to
   * show.
   */
  reason?: string | null;
}

/** Puts an unsent reply into its reply box again, even if the thread is closed. */
export const returnToReplyBox =
  ({ draftKey, text, items, alsoSendToChannel = false, reason }: UnsentReply): AppThunk =>
  (dispatch, getState) => {
    const error = reason === undefined ? null : (reason ?? translator.__('something_went_wrong'));
    const typed = dispatch(readReplyDraft(draftKey));
    dispatch(threadsActions.boxReturned({ draftKey, text, files: items, error }));
    dispatch(saveReplyDraft(draftKey, typed));
    saveReplyBox(draftKey, selectReplyBox(getState(), draftKey).files);
    const panel = selectThreadPanel(getState());
    const isOpen = panel !== null && replyDraftKey(panel) === draftKey;
    if (isOpen && alsoSendToChannel) dispatch(threadsActions.alsoSendChanged(true));
    // If the thread is visible, its reply box already shows the error, so no notice is needed.
    const isSeen = isOpen && isThreadPanelVisible(getState());
    if (error && !isSeen) showToast(`${translator.__('chat_reply_returned')} ${reason ?? ''}`.trim(), 'error');
  };

/**
 * Called when a thread closes because its first message was deleted. If the user was writing a reply there, shows them
 * where its text was saved.
 */
export const showSavedReplyNotice =
  (panel: ThreadPanel): AppThunk =>
  (dispatch) => {
    const drafts = readThreadDrafts(currentAccountKey(), Date.now());
    if (!drafts[replyDraftKey(panel)]) return;
    const action = { label: 'chat_drafts', onClick: () => dispatch(lateBound.getChatsActions().openDraftsView()) };
    showToast('chat_reply_target_removed', 'info', { autoClose: KEPT_NOTICE_MS, action });
  };
