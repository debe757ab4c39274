/*
 * Submits a form in an answer in one of two ways. Without an input ID, its text is asked as a new
 * question and the form is marked as submitted at once. With an ID, the values go to the server,
 * whose response decides whether the form is submitted, closed for good or open for another try.
 * The store receives the lasting outcomes, and the returned `FormResult` tells the form what to
 * show.
 */
import { selectSessionId } from '../../../auth/authSelectors';
import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { describeFailure, toServerRefusal } from '../../../server/chatAdapters/failures';
import { requireResponse } from '../../../server/requireResponse';
import type { AskAiActionResult, AskAiFormOutcome } from '../../records/askAiRecords';
import { toAskAiNextTurn } from '../../records/toAskAiTurnExtras';
import { submitPlaybookInput } from '../../service/answers';
import { askAiActions } from '../../state/askAiSlice';
import { sendBesideAskAiTurn } from '../../turn/askAiTurn';
import { askInPanel } from '../askInPanel';
import { whileConversationStays } from '../whileConversationStays';

export interface FormSubmission {
  /** ID under which the server expects the form's values. Without an ID, `text` is sent as an ordinary question. */
  inputId?: string;
  data: Record<string, unknown>;
  /**
   * Used only without an `inputId`. An empty text is assumed if it is missing.
   */
  text?: string;
}

export interface FormResult {
  ok: boolean;
  error?: string;
  /** True when the form can't be submitted any more. */
  terminal?: boolean;
}

/** Submits a form. `index` is the position of the message that contains the form. */
export const submitAskAiFormAsync =
  (index: number, formKey: string, { inputId, data, text = '' }: FormSubmission): AppThunk<Promise<FormResult>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return { ok: false };
    // A function and not a value, because the message at this position is compared again after the
    // request.
    const turnAt = () => getState().askAi.messages[index]?.turnId;
    const turnId = turnAt();
    const isConversationSame = whileConversationStays(getState);
    const resolve = (form: AskAiFormOutcome, said?: string, next?: AskAiActionResult | null) => {
      // The position alone does not identify a message, as the list may have changed meanwhile.
      // Without this check, a late response could resolve a form in another message. The caller
      // still gets its `FormResult`.
      if (!isConversationSame() || turnAt() !== turnId) return;
      dispatch(askAiActions.askAiFormResolved({ index, formKey, form, text: said, next }));
    };
    // Ends the form for good, in the store and for the caller.
    const close = (note: string | undefined): FormResult => {
      resolve({ state: 'closed', ...(note && { note }) });
      return { ok: false, terminal: true };
    };
    // Leaves the store alone, so the form stays open and can be submitted again.
    const fail = (error: string | undefined): FormResult => ({ ok: false, ...(error && { error }) });

    if (!inputId) {
      // The text would start a new question, which has to wait until the current answer is
      // complete.
      if (getState().askAi.status === 'streaming') return fail(translator.__('ask_ai_form_wait'));
      void dispatch(askInPanel(text));
      resolve({ state: 'submitted' });
      return { ok: true };
    }
    try {
      const response = requireResponse(await sendBesideAskAiTurn(() => submitPlaybookInput(token, inputId, data)));
      const said = typeof response.text === 'string' ? response.text : undefined;
      // Only an explicit `false` is a refusal, so a response without `success` counts as accepted.
      // With `success: false`, `terminal: true` closes the form, and anything else lets the user
      // correct it.
      if (response.success === false) return response.terminal === true ? close(said) : fail(said);
      resolve({ state: 'submitted' }, said, toAskAiNextTurn(response));
      return { ok: true };
    } catch (failure) {
      log.error('[askAi/panel]', 'playbook form failed', describeFailure(failure));
      const { code, message } = toServerRefusal(failure);
      // When the server no longer knows the input, another try can't succeed, so the form is
      // closed. After other errors it stays open.
      return code === 'not_found' ? close(message ?? undefined) : fail(message ?? undefined);
    }
  };
