import { selectSessionId } from '../../auth/authSelectors';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { AskAiChatVerb } from '../records/askAiRecords';
import { selectAskAiQuestionEdit, selectAskAiQuote } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiQuestionEdit, AskAiQuote } from '../state/askAiState';
import { askInPanel } from './askInPanel';

export function withQuote(text: string, quote: AskAiQuote | undefined): string {
  if (!quote) return text;
  const quoted = quote.text
    .trim()
    .split(/\r?\n/)
    .map((line) => `> ${line}`);
  return `${translator.__('ask_ai_quote_context')}\n${quoted.join('\n')}\n\n${text}`;
}

/**
 * Returns the task, such as a summary, of the question that was opened for editing. Null if its text was changed,
 * because the task may no longer fit.
 */
const verbOfEdit = ({ chatVerb, chatVerbFor }: AskAiQuestionEdit, text: string): AskAiChatVerb | null =>
  chatVerb && chatVerbFor === text ? chatVerb : null;

export const sendComposedQuestion =
  (text: string): AppThunk =>
  (dispatch, getState) => {
    if (!selectSessionId(getState()) || getState().askAi.status === 'streaming') return;
    const edit = selectAskAiQuestionEdit(getState());
    const quote = selectAskAiQuote(getState());
    const { heldChatVerb } = getState().askAi;
    // `askInPanel` finds the assistant's task, such as a summary, by the question's text. The quote changes this text,
    // so the task is passed explicitly.
    const held = !edit && quote && heldChatVerb?.question === text ? heldChatVerb.chatVerb : undefined;
    void dispatch(askInPanel(withQuote(text, quote), edit ? verbOfEdit(edit, text) : held));
    if (held) dispatch(askAiActions.askAiHeldChatVerbSent());
    dispatch(askAiActions.askAiDraftChanged({ draft: '' }));
    dispatch(askAiActions.askAiQuoteChanged(null));
    if (edit) dispatch(askAiActions.askAiQuestionEditEnded());
  };
