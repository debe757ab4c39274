/*
 * Sends what the user does with an answer: rating, correcting or escalating it, deciding on a
 * tool, or filling in a playbook form. The requests about an answer share `place`, which writes
 * its ids in the server's spelling.
 */
import { send, sendWithoutResult, type Token } from '../../server/chatService/serviceAnswers';
import { aiAskV1 } from '../../server/endpoints/aiAskV1';
import type { AskAiFeedbackDetails } from '../records/askAiRecords';

/** Identifies an answer, and its conversation if known. */
interface AnswerPlace {
  turnId: string;
  conversationId?: string | null;
}

/**
 * Spreading a missing or empty id adds no key, so the server doesn't receive null. For example, `{
 * turnId: 't1', conversationId: null }` becomes `{ turn_id: 't1' }`.
 */
const place = ({ turnId, conversationId }: Partial<AnswerPlace>) => ({
  ...(turnId && { turn_id: turnId }),
  ...(conversationId && { conversation_id: conversationId }),
});

interface Feedback extends AnswerPlace {
  rating: 'up' | 'down';
  details?: AskAiFeedbackDetails;
}

export async function sendAnswerFeedback(token: Token, { rating, details, ...answer }: Feedback): Promise<void> {
  // `answer` is what remains of the argument, that is, the ids. They are spread last, so `details`
  // can't replace them.
  const body = { rating, ...details, ...place(answer) };
  const result = await send<'success' | 'recorded'>(token, 'POST', aiAskV1.answerFeedback, { body });
  // Both flags must be exactly true. A missing response fails as well, so a promise that resolves
  // means the feedback was recorded.
  if (result?.success !== true || result.recorded !== true) throw new Error('Feedback was not saved');
}

interface Correction extends Partial<AnswerPlace> {
  question: string;
  originalAnswer: string;
  correctAnswer: string;
}

/**
 * `place` receives the whole correction but picks only the two ids, so the texts aren't sent a
 * second time under their local names.
 */
export const submitCorrectAnswer = (token: Token, correction: Correction) =>
  sendWithoutResult(token, 'POST', aiAskV1.correctAnswer, {
    question: correction.question,
    original_answer: correction.originalAnswer,
    correct_answer: correction.correctAnswer,
    ...place(correction),
  });

export const escalateAskAiAnswer = (token: Token, answer: AnswerPlace) =>
  sendWithoutResult(token, 'POST', aiAskV1.escalate, place(answer));

interface ToolDecision {
  confirmationId: string;
  approved: boolean;
  conversationId?: string | null;
}

/**
 * A rejection is sent too, with `approved: false`. There is no turn id here, so `place` adds the
 * conversation at most.
 */
export const confirmAskAiTool = (token: Token, { confirmationId, approved, conversationId }: ToolDecision) =>
  send<'text' | 'error' | 'ui_response' | 'requires_confirmation' | 'confirmation'>(
    token,
    'POST',
    aiAskV1.confirmTool,
    { body: { confirmation_id: confirmationId, approved, ...place({ conversationId }) } },
  );

export const submitPlaybookInput = (token: Token, inputId: string, data: Record<string, unknown>) =>
  send<'success' | 'terminal' | 'text' | 'ui_response'>(token, 'POST', aiAskV1.playbookInput, {
    body: { input_id: inputId, data },
  });
