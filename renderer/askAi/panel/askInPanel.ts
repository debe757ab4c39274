import type { AppThunk } from '../../foundation/store/store';
import { setAskAiComposerAgent } from '../loaders/setAskAiComposerAgent';
import type { AskAiChatVerb } from '../records/askAiRecords';
import { selectAskAiAttachments, selectAskAiComposerAgent } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import { sendAskAiQuestionAsync } from '../turn/sendAskAiQuestionAsync';

/**
 * Sends a question with the attachments and the agent that the user has chosen. The agent answers only this question.
 * `chatVerb` is the assistant's task in a chat, such as a summary, or null for a question without a task. If `chatVerb`
 * is undefined, the task in `heldChatVerb` is sent, provided that it was prepared for this question.
 */
export const askInPanel =
  (question: string, chatVerb?: AskAiChatVerb | null): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    dispatch(askAiActions.askAiLatestRequested());
    const sending = dispatch(
      sendAskAiQuestionAsync(question, {
        agentAlias: selectAskAiComposerAgent(getState())?.alias ?? null,
        attachments: selectAskAiAttachments(getState()),
        ...(chatVerb !== undefined && { chatVerb }),
      }),
    );
    dispatch(setAskAiComposerAgent(null));
    return sending;
  };
