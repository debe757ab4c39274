import type { AppThunk } from '../../foundation/store/store';
import { setAskAiComposerAgent } from '../loaders/setAskAiComposerAgent';
import type { AskAiAttachment, AskAiChatVerb } from '../records/askAiRecords';
import { selectAskAiAttachments, selectAskAiComposerAgent } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import { sendAskAiQuestionAsync } from '../turn/sendAskAiQuestionAsync';

/**
 * Sends a question to the chosen agent. `chatVerb` is the assistant's task in a chat, such as a summary, or null for an
 * ordinary question. If undefined, the task that `heldChatVerb` contains for this question is used. `attachments` are
 * the files of a repeated question. If undefined, the files in the composer are sent.
 */
export const askInPanel =
  (
    question: string,
    chatVerb?: AskAiChatVerb | null,
    attachments?: readonly AskAiAttachment[],
  ): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    dispatch(askAiActions.askAiLatestRequested());
    const sending = dispatch(
      sendAskAiQuestionAsync(question, {
        agentAlias: selectAskAiComposerAgent(getState())?.alias ?? null,
        attachments: attachments ?? selectAskAiAttachments(getState()),
        ...(chatVerb !== undefined && { chatVerb }),
      }),
    );
    dispatch(setAskAiComposerAgent(null));
    return sending;
  };
