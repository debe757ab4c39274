import { maxLengthTextBox } from '../../composer/draftLength';
import { sameProtectedTokens, sameWords } from '../../composer/formatOffer/wordDiff';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import type { ComposerAssistMode } from '../../server/apiSchemas/askAi';
import { describeFailure } from '../../server/chatAdapters/failures';
import { composerAssist, suggestReplies } from '../service/chatOperations';

/** The message that the user is replying to, in the server's format. */
export interface AssistReplyContext {
  scope: 'room' | 'thread';
  room_id: number;
  target_message_id: number;
  thread_root_id?: number;
}

export type AssistAction = ComposerAssistMode | 'suggest';

export type AssistOutcome =
  | { kind: 'replies'; replies: string[] }
  | { kind: 'text'; text: string; change: 'changed' | 'unchanged' | 'needs_detail'; hint?: string | null }
  /** `hasChangedWords` is true when the assistant was asked to change only the formatting but also changed words. */
  | { kind: 'failed'; hasChangedWords?: boolean };

/** The server's name for the markup of chat messages. */
const FORMAT = 'chat_body';
/** Matches mentions. A suggested reply with a mention could notify people by mistake, so it is not offered. */
const CALLS_PEOPLE = /@\[|@(?:all|here|everyone|channel|onshift)\b/i;

type AssistResponse = Awaited<ReturnType<typeof composerAssist>>;

/**
 * Checks the improved text from the server. The result is "failed" if, for example, a mention, a link or code was lost.
 */
export function toAssistOutcome(draft: string, mode: ComposerAssistMode, response: AssistResponse): AssistOutcome {
  if (!response || typeof response.text !== 'string') return { kind: 'failed' };
  const { text, outcome = 'changed', hint } = response;
  if (text.length > maxLengthTextBox || !sameProtectedTokens(draft, text)) return { kind: 'failed' };
  const isReformatted = mode === 'format' && outcome === 'changed';
  if (isReformatted && !sameWords(draft, text)) return { kind: 'failed', hasChangedWords: true };
  const isSame = outcome === 'changed' && text.trim() === draft.trim();
  return { kind: 'text', text, change: isSame ? 'unchanged' : outcome, hint };
}

const improveDraft =
  (draft: string, mode: ComposerAssistMode, context: AssistReplyContext | null): AppThunk<Promise<AssistOutcome>> =>
  async (_dispatch, getState) => {
    const { askAi, auth } = getState();
    const { formats = [], context_scopes: scopes = [] } = askAi.composerCapabilities ?? {};
    const mayTakeContext = mode === 'clarify' && context !== null && scopes.includes(context.scope);
    const response = await composerAssist(auth.sessionId, draft, mode, {
      ...(formats.includes(FORMAT) && { format: FORMAT }),
      ...(mayTakeContext && { context: { ...context } }),
    });
    return toAssistOutcome(draft, mode, response);
  };

const findReplies =
  (context: AssistReplyContext): AppThunk<Promise<AssistOutcome>> =>
  async (_dispatch, getState) => {
    const { askAi, auth } = getState();
    const { scope, room_id: roomId, target_message_id: messageId, thread_root_id: threadRootId } = context;
    const isScopeKnown = askAi.replyContextScopes?.includes(scope) === true;
    const place = isScopeKnown ? { scope, threadRootId } : undefined;
    const response = await suggestReplies(auth.sessionId, roomId, messageId, place);
    if (!response?.suggestions) return { kind: 'failed' };
    return { kind: 'replies', replies: response.suggestions.filter((reply) => !CALLS_PEOPLE.test(reply)) };
  };

/** Requests an improved version of the draft, or suggested replies if the draft is empty. */
export const requestWritingHelp =
  (action: AssistAction, draft: string, context: AssistReplyContext | null): AppThunk<Promise<AssistOutcome>> =>
  async (dispatch) => {
    try {
      if (action !== 'suggest') return await dispatch(improveDraft(draft, action, context));
      return context ? await dispatch(findReplies(context)) : { kind: 'failed' };
    } catch (failure) {
      log.info('[askAi/assist]', describeFailure(failure));
      return { kind: 'failed' };
    }
  };
