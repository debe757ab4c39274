import { keptAccount } from '../composer/kept/keptDb';
import { keepReplyBox } from '../composer/kept/keptReplyBox';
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
 * Returns what the user has typed, with mentions as markup. The saved draft may begin with a reply that could not be
 * sent. The reply box inserts the text of that reply itself, so it is left out here.
 */
export const readReplyDraft =
  (draftKey: string): AppThunk<string> =>
  (_dispatch, getState) => {
    const body = readThreadDrafts(keptAccount(), Date.now())[draftKey]?.body ?? '';
    const { returnedText } = selectReplyBox(getState(), draftKey);
    return returnedText && body.startsWith(returnedText) ? body.slice(returnedText.length).trimStart() : body;
  };

export const saveReplyDraft =
  (draftKey: string, typed: string, account = keptAccount()): AppThunk =>
  (_dispatch, getState) => {
    const { returnedText } = selectReplyBox(getState(), draftKey);
    const body = [returnedText, typed].filter((text) => text?.trim()).join('\n');
    writeThreadDraft(account, draftKey, body);
  };

/** Adds words to the end of a draft in a thread, even if the thread is closed. */
export const appendToReplyDraft =
  (draftKey: string, words: string): AppThunk =>
  (dispatch, getState) => {
    const panel = selectThreadPanel(getState());
    // The reply box of an open thread doesn't read the saved draft again, so the added words are passed to the box.
    if (panel && replyDraftKey(panel) === draftKey) dispatch(returnToReplyBox({ draftKey, text: words, items: [] }));
    else dispatch(saveReplyDraft(draftKey, `${dispatch(readReplyDraft(draftKey))} ${words}`.trim()));
  };

/** Saves the files of a reply box, so that they survive a reload of the page, as its text does. */
export const setReplyFiles =
  (draftKey: string, files: AttachmentItem[]): AppThunk =>
  (dispatch) => {
    dispatch(threadsActions.boxFilesChanged({ draftKey, files }));
    keepReplyBox(draftKey, files);
  };

/** Deletes the draft of a reply, including text and files that returned to its box because they could not be sent. */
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
  /** Why the server refused the reply. Null if it gave no reason, and undefined if the user has cancelled sending. */
  reason?: string | null;
}

/** Puts a reply that was not sent back into its box, even if its thread is closed. */
export const returnToReplyBox =
  ({ draftKey, text, items, alsoSendToChannel = false, reason }: UnsentReply): AppThunk =>
  (dispatch, getState) => {
    const error = reason === undefined ? null : (reason ?? translator.__('something_went_wrong'));
    const typed = dispatch(readReplyDraft(draftKey));
    dispatch(threadsActions.boxReturned({ draftKey, text, files: items, error }));
    dispatch(saveReplyDraft(draftKey, typed));
    keepReplyBox(draftKey, selectReplyBox(getState(), draftKey).files);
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
export const tellOfKeptReply =
  (panel: ThreadPanel): AppThunk =>
  (dispatch) => {
    const drafts = readThreadDrafts(keptAccount(), Date.now());
    if (!drafts[replyDraftKey(panel)]) return;
    const action = { label: 'chat_drafts', onClick: () => dispatch(lateBound.getChatsActions().openDraftsView()) };
    showToast('chat_reply_target_removed', 'info', { autoClose: KEPT_NOTICE_MS, action });
  };
