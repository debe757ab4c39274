import type { AskAiAgent } from '../records/askAiRecords';
import { askAiActions } from '../state/askAiSlice';

/** Who answers the next question; null leaves that to the assistant. */
export const setAskAiComposerAgent = (agent: AskAiAgent | null) => askAiActions.askAiComposerAgentSet(agent);
