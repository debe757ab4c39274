/*
 * Puts a library prompt into the question field, switches to the chat view and then reports the
 * use to the server. Everything the user sees happens before the request, so neither a slow
 * network nor a missing token holds it up.
 */
import { selectSessionId } from '../../../auth/authSelectors';
import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { describeFailure } from '../../../server/chatAdapters/failures';
import { setAskAiComposerAgent } from '../../loaders/setAskAiComposerAgent';
import { useAskAiPrompt as countPromptUse } from '../../service/library';
import { askAiActions } from '../../state/askAiSlice';

/** Copies a prompt from the library to the question field and chooses its agent. */
export const applyAskAiPromptAsync =
  (promptId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { prompts, agents } = getState().askAi;
    const prompt = prompts.find(({ id }) => id === promptId);
    if (!prompt) return;
    // A prompt without a matching agent gives null, and null is still passed on, so an agent
    // chosen earlier does not stay selected by accident.
    const agent = agents.find(({ alias }) => alias === prompt.agentSlug) ?? null;
    dispatch(setAskAiComposerAgent(agent));
    dispatch(askAiActions.askAiDraftSeeded({ draft: prompt.promptContent }));
    dispatch(askAiActions.askAiViewSet({ kind: 'chat' }));
    const token = selectSessionId(getState());
    if (!token) return;
    try {
      await countPromptUse(token, promptId);
    } catch (failure) {
      // The prompt is already in the field, so a failed count is logged and not shown to the user.
      log.warn('[askAi/panel]', 'prompt use bump failed', describeFailure(failure));
    }
  };
