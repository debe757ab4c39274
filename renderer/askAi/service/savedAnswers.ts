import { z } from 'zod';
import { mainListOf, number, optionalText, parseResponse, text } from '../../server/apiSchemas/schemaParts';
import { buildQuery, send, sendWithoutResult, type Token } from '../../server/chatService/serviceAnswers';
import { aiAskV1 } from '../../server/endpoints/aiAskV1';

const savedAnswerRow = z.looseObject({
  id: z.int().positive(),
  saved_at: text,
  /** False when the answer was deleted. */
  available: z.boolean(),
  conversation_id: optionalText,
  turn_id: optionalText,
  question: optionalText,
  excerpt: optionalText,
});
export type SavedAnswerRow = z.infer<typeof savedAnswerRow>;

const savedAnswersPage = z.looseObject({
  saved_answers: mainListOf(savedAnswerRow),
  /** Parameter for the next page, which contains older answers. */
  next_before: number.nullable(),
});
type SavedAnswersPage = z.infer<typeof savedAnswersPage>;

const savedAnswer = z.looseObject({ saved_answer: savedAnswerRow });

interface SavedAnswersQuery {
  conversationId?: string | null;
  before?: number | null;
}

/**
 * Loads a page of saved answers. Rejects when the response is missing or invalid. Otherwise, the user would see an
 * empty list.
 */
export async function listSavedAnswers(
  token: Token,
  { conversationId, before }: SavedAnswersQuery = {},
): Promise<SavedAnswersPage> {
  const path = aiAskV1.savedAnswers + buildQuery({ conversation_id: conversationId, before });
  return parseResponse(savedAnswersPage, await send(token, 'GET', path));
}

export async function saveAnswer(token: Token, conversationId: string, turnId: string): Promise<SavedAnswerRow> {
  const body = { conversation_id: conversationId, turn_id: turnId };
  return parseResponse(savedAnswer, await send(token, 'POST', aiAskV1.savedAnswers, { body })).saved_answer;
}

export const unsaveAnswer = (token: Token, savedAnswerId: number) =>
  sendWithoutResult(token, 'DELETE', aiAskV1.savedAnswer(savedAnswerId));
