import type { AskAiAttachment } from '../records/askAiRecords';
import { isCopyOfQuestion } from '../records/toAskAiMessages';
import { type AskAiState, type AskAiUnsentQuestion, conversationKey } from './askAiState';

const unsentOf = (state: AskAiState) => state.unsent[conversationKey(state)] ?? [];

/**
 * Stores a question until the server has received it. If the question is lost, `returnQuestionsToDraft` moves it back
 * to the draft.
 */
export function rememberUnsent(state: AskAiState, question: Omit<AskAiUnsentQuestion, 'after'>): void {
  const after = state.messages.findLast(({ turnId }) => turnId)?.turnId ?? null;
  state.unsent[conversationKey(state)] = [...unsentOf(state), { ...question, after }];
}

/** Removes a stored question. Called when the server has received the question, or when the user repeats it. */
export function forgetUnsent(state: AskAiState, text: string | undefined): void {
  const place = unsentOf(state).findLastIndex((question) => question.text === text);
  const others = unsentOf(state).filter((_, index) => index !== place);
  if (others.length > 0) state.unsent[conversationKey(state)] = others;
  else delete state.unsent[conversationKey(state)];
}

/** Removes files that were sent with a question, so that they are not sent again with the next one. */
export function dropSentFiles(state: AskAiState, sent: readonly AskAiAttachment[] = []): void {
  const files = state.pendingAttachments[conversationKey(state)];
  for (const { signed_id: id } of sent) {
    const place = files?.findIndex((file) => file.signed_id === id) ?? -1;
    if (place >= 0) files?.splice(place, 1);
  }
}

/**
 * Called after a conversation was loaded or a new chat was opened. Questions that the server has never received are
 * moved back to the draft, with their files.
 */
export function returnQuestionsToDraft(state: AskAiState): void {
  const key = conversationKey(state);
  const texts: string[] = [];
  for (const { text, after, attachments } of unsentOf(state)) {
    const since = after ? state.messages.findLastIndex(({ turnId }) => turnId === after) : -1;
    const isThere = state.messages.slice(since + 1).some((message) => isCopyOfQuestion(message, text));
    dropSentFiles(state, attachments);
    if (isThere) continue;
    texts.push(text);
    state.pendingAttachments[key] = [...(state.pendingAttachments[key] ?? []), ...attachments];
  }
  delete state.unsent[key];
  const draft = [...texts, state.drafts[key]].filter(Boolean).join('\n\n');
  if (draft) state.drafts[key] = draft;
}
