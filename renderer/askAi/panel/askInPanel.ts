import type { AppThunk } from '../../foundation/store/store';
import { setAskAiComposerAgent } from '../loaders/setAskAiComposerAgent';
import type { AskAiChatVerb } from '../records/askAiRecords';
import { selectAskAiAttachments, selectAskAiComposerAgent } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import { sendAskAiQuestionAsync } from '../turn/sendAskAiQuestionAsync';

/**
 * Asks with what is chosen in the composer: its files, and its agent, who answers one question. Without a word about the chat
 * verb the question takes the one that is held for it; null asks without any.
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
