import type { AskAiAgent } from '../records/askAiRecords';
import { askAiActions } from '../state/askAiSlice';

/** Chooses the agent for the next question. Null lets the assistant choose. */
export const setAskAiComposerAgent = (agent: AskAiAgent | null) => askAiActions.askAiComposerAgentSet(agent);
