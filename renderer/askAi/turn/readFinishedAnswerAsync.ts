import { selectSessionId } from '../../auth/authSelectors';
import type { AppThunk } from '../../foundation/store/store';
import { isPayload } from '../../server/chatAdapters/valueRules';
import { requireResponse } from '../../server/requireResponse';
import { HISTORY_PAGE_SIZE } from '../loaders/loadAskAiHistoryAsync';
import type { AskAiMessageRecord } from '../records/askAiRecords';
import { isCopyOfQuestion, toAskAiMessages } from '../records/toAskAiMessages';
import { getAskAiHistory } from '../service/conversations';
import { type AskAiStreamEvent, handleAskAiStreamFrame } from '../stream/handleAskAiStreamFrame';
import { lastAskAiTurn } from './askAiTurn';

interface FinishedAnswer {
  /** The question and its answer. */
  turns: [AskAiMessageRecord, AskAiMessageRecord];
  /**
   * The end of the answer as an event. Created from the loaded messages, because the original event was missed while
   * the connection was lost.
   */
  event: AskAiStreamEvent | null;
}

/**
 * Returns the last question with its answer, if the server has finished the answer while the connection was lost. Null
 * otherwise.
 */
export const readFinishedAnswerAsync =
  (conversationId: string): AppThunk<Promise<FinishedAnswer | null>> =>
  async (_dispatch, getState) => {
    const { messages: shown } = getState().askAi;
    const turn = lastAskAiTurn();
    const reading = getAskAiHistory(selectSessionId(getState()), conversationId, { perPage: HISTORY_PAGE_SIZE });
    const { messages } = requireResponse(await reading);
    const [asked, answer] = toAskAiMessages(messages).slice(-2);
    if (turn?.hasOtherAnswers) return null;
    if (asked?.role !== 'user' || answer?.role !== 'assistant' || !answer.content.trim()) return null;
    const place = shown.findLastIndex(({ role }) => role === 'user');
    const question = shown[place]?.content ?? '';
    // The last message on the server can belong to an earlier question, a form or a confirmation. It is then already
    // displayed elsewhere in the conversation, and isn't the answer to the last question.
    const others = shown.filter((_, index) => index !== place + 1);
    const isOther = ({ turnId, content }: AskAiMessageRecord) =>
      turnId ? turnId === answer.turnId : content.trim() === answer.content.trim();
    if (others.some(isOther)) return null;
    if (!isCopyOfQuestion(asked, question)) return null;
    const frame = Array.isArray(messages) ? messages.at(-1) : null;
    return {
      turns: [asked, answer],
      event: isPayload(frame) ? handleAskAiStreamFrame({ ...frame, type: 'complete' }) : null,
    };
  };
