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

/** What the person has typed, in mention markup. What returns into the box stands in the draft before it. */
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

/** Adds words to the end of what is written in a thread, whether its box is open or not. */
export const appendToReplyDraft =
  (draftKey: string, words: string): AppThunk =>
  (dispatch, getState) => {
    const panel = selectThreadPanel(getState());
    // An open box shows its own text, and what returns to it.
    if (panel && replyDraftKey(panel) === draftKey) dispatch(returnToReplyBox({ draftKey, text: words, items: [] }));
    else dispatch(saveReplyDraft(draftKey, `${dispatch(readReplyDraft(draftKey))} ${words}`.trim()));
  };

/** The files of a reply box outlive the page, as its text does. */
export const setReplyFiles =
  (draftKey: string, files: AttachmentItem[]): AppThunk =>
  (dispatch) => {
    dispatch(threadsActions.boxFilesChanged({ draftKey, files }));
    keepReplyBox(draftKey, files);
  };

/** Empties the box of a thread, also of what has come back into it and nobody has seen yet. */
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
  /** What the server said against it, if anything; nothing at all when the person held it back. */
  reason?: string | null;
}

/** Puts a reply that was not sent back into its box, also into one that is closed. */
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
    // An open thread says it in its box.
    const isSeen = isOpen && isThreadPanelVisible(getState());
    if (error && !isSeen) showToast(`${translator.__('chat_reply_returned')} ${reason ?? ''}`.trim(), 'error');
  };

/** A thread closes when its first message goes: whoever was writing there is led to their words. */
export const tellOfKeptReply =
  (panel: ThreadPanel): AppThunk =>
  (dispatch) => {
    const drafts = readThreadDrafts(keptAccount(), Date.now());
    if (!drafts[replyDraftKey(panel)]) return;
    const action = { label: 'chat_drafts', onClick: () => dispatch(lateBound.getChatsActions().openDraftsView()) };
    showToast('chat_reply_target_removed', 'info', { autoClose: KEPT_NOTICE_MS, action });
  };
