import {
  askAiSearchSchema,
  askAiStatusSchema,
  composerAssistSchema,
  suggestRepliesSchema,
} from '../../server/apiSchemas/askAi';
import { toCitations } from '../../server/chatAdapters/aiAffordances';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Citation } from '../../server/chatAdapters/records';
import { filledTextOrNull, isPayload } from '../../server/chatAdapters/valueRules';
import { send, type Token } from '../../server/chatService/serviceAnswers';
import { aiAskV1 } from '../../server/endpoints/aiAskV1';
import { askChecked } from './askAiResponseCheck';

export interface ComposerAssistOptions {
  format?: string;
  context?: Record<string, unknown>;
}

/** Improves a text. `mode` is the kind of improvement, for example "shorten". */
export const composerAssist = (token: Token, text: string, mode: string, options: ComposerAssistOptions = {}) =>
  askChecked('composerAssist', composerAssistSchema, token, 'POST', aiAskV1.composerAssist, {
    body: { text, mode, ...options },
  });

export const summarizeThread = (token: Token, roomId: number, threadRootId: number) =>
  askChecked('summarizeThread', askAiStatusSchema, token, 'POST', aiAskV1.summarizeThread(roomId), {
    body: { thread_root_id: threadRootId },
  });

export const summarizeRoom = (token: Token, roomId: number) =>
  askChecked('summarizeRoom', askAiStatusSchema, token, 'POST', aiAskV1.summarizeThread(roomId));

/** How much of the room the assistant may read to suggest a reply. */
interface ReplyContext {
  scope: string;
  threadRootId?: number | null;
}

export const suggestReplies = (token: Token, roomId: number, messageId: number, context?: ReplyContext) =>
  askChecked('suggestReplies', suggestRepliesSchema, token, 'POST', aiAskV1.suggestReplies(roomId), {
    body: {
      message_id: messageId,
      ...(context && { context_scope: context.scope }),
      ...(context?.threadRootId && { thread_root_id: context.threadRootId }),
    },
  });

export interface ChatSearchAnswer {
  answer: string | null;
  citations: Citation[];
  /** Token with which the server can start a conversation that continues from this answer. */
  carryToken?: string;
}

/** Asks a question about the content of chats. Undefined when there was no valid response. */
export async function searchChat(token: Token, query: string): Promise<ChatSearchAnswer | undefined> {
  const found = await askChecked('searchChat', askAiSearchSchema, token, 'POST', aiAskV1.search, { body: { query } });
  if (!isPayload(found)) return undefined;
  const answer = filledTextOrNull(found.answer);
  const carryToken = answer && filledTextOrNull(found.carry_token);
  return { answer, citations: toCitations(found.citations) ?? [], ...(carryToken && { carryToken }) };
}

type PostedAnswer = { kind: 'posted' } | { kind: 'error'; code: string };

/** Posts an answer in the room or thread that it is about, for everyone to see. */
export async function postAskAiAnswer(token: Token, roomId: number, turnId: string): Promise<PostedAnswer> {
  const body = { turn_id: turnId };
  try {
    const response = await send<'success' | 'status'>(token, 'POST', aiAskV1.postAnswer(roomId), { body });
    const isPosted = response?.success === true || response?.status === 'posted';
    return isPosted ? { kind: 'posted' } : { kind: 'error', code: 'request_failed' };
  } catch (failure) {
    return { kind: 'error', code: toServerRefusal(failure).code || 'request_failed' };
  }
}
