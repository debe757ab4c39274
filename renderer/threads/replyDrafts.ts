import { keepReplyFiles } from '../composer/kept/keptReplyFiles';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import type { AttachmentItem } from '../server/chatAdapters/records';
import { sendThreadReplyAsync } from './sendThreadReplyAsync';
import { readThreadDrafts, writeThreadDraft } from './threadDrafts';
import { selectReplyBox } from './threadsSelectors';
import { type ReplyBox, threadsActions } from './threadsSlice';

/** What is being sent, or returns into the box, stands in the draft before what was typed since. */
const unsentOf = ({ sendingText, returnedText }: ReplyBox): string => returnedText ?? sendingText ?? '';

/** What the person has typed, in mention markup. */
export const readReplyDraft =
  (draftKey: string): AppThunk<string> =>
  (_dispatch, getState) => {
    const body = readThreadDrafts(getState().auth.currentUserId, Date.now())[draftKey]?.body ?? '';
    const unsent = unsentOf(selectReplyBox(getState(), draftKey));
    return unsent && body.startsWith(unsent) ? body.slice(unsent.length).trimStart() : body;
  };

export const saveReplyDraft =
  (draftKey: string, typed: string): AppThunk =>
  (_dispatch, getState) => {
    const unsent = unsentOf(selectReplyBox(getState(), draftKey));
    const body = [unsent, typed].filter((text) => text.trim()).join('\n');
    writeThreadDraft(getState().auth.currentUserId, draftKey, body);
  };

/** The files of a reply box outlive the page, as its text does. */
export const setReplyFiles =
  (draftKey: string, files: AttachmentItem[]): AppThunk =>
  (dispatch) => {
    dispatch(threadsActions.boxFilesChanged({ draftKey, files }));
    keepReplyFiles(draftKey, files);
  };

/**
 * Sends a text with the files of its reply box. It stays in the draft until the server has it, so that neither an outage
 * nor the end of the page loses it. What could not be sent returns into the box, also one that is opened later.
 */
export const sendFromReplyBox =
  ({ draftKey, text }: { draftKey: string; text: string }): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const files = selectReplyBox(getState(), draftKey).files.map(({ fileObj }) => fileObj);
    const stillSignedIn = whileSignedIn(getState);
    dispatch(threadsActions.boxSending({ draftKey, text }));
    dispatch(saveReplyDraft(draftKey, ''));
    const sentFiles: File[] = [];
    const onPartSent = ({ file }: { file: File | null }) => file && sentFiles.push(file);
    const isSent = await dispatch(sendThreadReplyAsync(text, files, { onPartSent }));
    if (!stillSignedIn()) return;
    const typed = dispatch(readReplyDraft(draftKey));
    dispatch(threadsActions.boxSettled({ draftKey, isSent, sentFiles }));
    dispatch(saveReplyDraft(draftKey, typed));
    if (sentFiles.length > 0) keepReplyFiles(draftKey, selectReplyBox(getState(), draftKey).files);
  };
