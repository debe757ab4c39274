/*
 * Holds the messages of the shown conversation and moves them through the life of a question: it
 * is added and stored as unsent, the server takes it, a partial answer is started, text is
 * appended, and the answer is completed, cancelled or broken off by an error. Most steps find
 * their message by its `partial` flag or turn id, because other messages can follow it. Switching
 * conversations sets the messages aside, and loading the history merges their local facts back in.
 * Drafts, unsent questions and similar input are stored by conversation key, so the current id
 * must be right before they are touched.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { Citation } from '../../../server/chatAdapters/records';
import type {
  AskAiActionResult,
  AskAiAttachment,
  AskAiChatVerb,
  AskAiConfirmation,
  AskAiFeedbackDetails,
  AskAiFormOutcome,
  AskAiMessageRecord,
} from '../../records/askAiRecords';
import { toAskAiTurnExtras } from '../../records/toAskAiTurnExtras';
import { withLocalFacts } from '../../records/withLocalFacts';
import {
  type AskAiLoadStatus,
  type AskAiState,
  adoptConversationId,
  conversationKey,
  moveUnsentInput,
  putLast,
} from '../askAiState';
import { dropSentFiles, forgetUnsent, rememberUnsent, returnQuestionsToDraft } from '../unsentQuestions';

/**
 * Returns the answer that is being written. It is not always the last message, because the result of a confirmed action
 * is added after it.
 */
const partialAnswer = ({ messages }: AskAiState) => messages.findLast(({ partial }) => partial) ?? null;

const lastQuestion = ({ messages }: AskAiState) => messages.findLast(({ role }) => role === 'user');
const lastAnswer = ({ messages }: AskAiState) => messages.findLast(({ role }) => role === 'assistant');
/**
 * Skips an answer that is still being written, even if it already has this turn id. `answerOfTurn`
 * below accepts that one as well.
 */
const finishedTurn = ({ messages }: AskAiState, turnId: string) =>
  messages.find((message) => message.role === 'assistant' && !message.partial && message.turnId === turnId);
const answerOfTurn = ({ messages }: AskAiState, turnId: string) =>
  messages.find((message) => message.role === 'assistant' && message.turnId === turnId);

/** Ends the current answer after an error, or when the user cancels it. An answer without text is removed. */
function breakOff(state: AskAiState): void {
  const answer = partialAnswer(state);
  // Text isn't trimmed here, so an answer of only spaces counts as text and stays. The status is
  // left to the callers, which set 'error' or 'idle' afterwards.
  if (answer?.content) answer.partial = false;
  else if (answer) state.messages.splice(state.messages.indexOf(answer), 1);
  state.statusText = null;
}

function settle(state: AskAiState): void {
  state.status = 'idle';
  state.statusText = null;
  state.error = null;
}

/** Adds the message with which the assistant responds to a confirmation or form. */
function followOn({ messages }: AskAiState, answer: AskAiMessageRecord, { text, next }: Following): void {
  const content = text?.trim() ?? '';
  // A response without text is still worth a message if it brings a UI response or another
  // confirmation.
  if (!content && !next?.uiResponse && !next?.confirmation) return;
  // If the conversation was loaded again in the meantime, it may already contain this response, which must not appear
  // twice.
  const since = messages.slice(messages.indexOf(answer) + 1);
  // Only messages with a turn id count as loaded copies. Another local response with the same
  // text, such as a second 'Done.', doesn't block this one if it has no turn id.
  if (content && since.some((message) => message.turnId && message.content.trim() === content)) return;
  messages.push({ role: 'assistant', content, ...next });
}

/**
 * True when this answer has already ended. The end can arrive twice: through the stream and by loading the answer after
 * a lost connection.
 */
function isKnownEnd(state: AskAiState, turnId: string | undefined, answer: string | undefined): boolean {
  // A turn id decides on its own. Without one, the texts are compared, and only while no answer is
  // being written. Otherwise, a new answer that happens to repeat the previous one would be taken
  // for a duplicate and never finished.
  if (turnId) return finishedTurn(state, turnId) !== undefined;
  return answer !== undefined && !partialAnswer(state) && lastAnswer(state)?.content === answer;
}

function showConversation(state: AskAiState, id: string | null, transcriptStatus: AskAiLoadStatus): void {
  settle(state);
  state.shownCount += 1;
  // This must happen before the id and messages are replaced below. An empty transcript isn't
  // stored, so it can't overwrite messages that were set aside earlier.
  if (state.conversationId && state.messages.length > 0) state.leftMessages[state.conversationId] = state.messages;
  Object.assign(state, {
    conversationId: id,
    messages: [],
    transcriptStatus,
    heldChatVerb: null,
    pinnedAgent: null,
    composerAgent: null,
    view: { kind: 'chat' },
  } satisfies Partial<AskAiState>);
}

type InConversation<Fields> = PayloadAction<{ conversationId: string } & Fields>;
type Following = { text?: string; next?: AskAiActionResult | null };

export const transcriptReducers = {
  askAiHistoryLoaded(
    state: AskAiState,
    { payload }: PayloadAction<{ conversationId?: string | null; messages: AskAiMessageRecord[] }>,
  ) {
    // If this conversation is on screen, its current messages are the best source of local facts.
    // Otherwise, the messages stored when the user left it are used, if there are any.
    const isShown = payload.conversationId === state.conversationId && state.messages.length > 0;
    const known = isShown ? state.messages : state.leftMessages[payload.conversationId ?? ''];
    state.messages = withLocalFacts(payload.messages, known ?? []);
    state.transcriptStatus = 'loaded';
    // The id is adopted before the next two steps, because both work on the current conversation.
    if (payload.conversationId) adoptConversationId(state, payload.conversationId);
    if (payload.messages.length > 0 && state.unasked === state.conversationId) state.unasked = null;
    // This compares the stored questions with the loaded messages, so it has to run after
    // `messages` is replaced. With the old messages, a question that the server never received
    // could seem to have arrived.
    returnQuestionsToDraft(state);
    settle(state);
  },
  askAiTranscriptStatusChanged(state: AskAiState, { payload }: InConversation<{ status: AskAiLoadStatus }>) {
    if (payload.conversationId === state.conversationId) state.transcriptStatus = payload.status;
  },
  askAiConversationSet(state: AskAiState, { payload }: PayloadAction<{ conversationId: string }>) {
    adoptConversationId(state, payload.conversationId);
  },

  askAiMessageAdded(
    state: AskAiState,
    { payload }: PayloadAction<{ content: string; attachments?: AskAiAttachment[]; chatVerb?: AskAiChatVerb }>,
  ) {
    const { content, attachments, chatVerb } = payload;
    // Stores the question in case it gets lost. This isn't needed for a request from a chat, for example for a summary,
    // because the user can repeat it in the chat.
    if (!chatVerb) rememberUnsent(state, { text: content, attachments: attachments ?? [] });
    // Spreading 0 or undefined adds nothing, so a question without files gets no `attachments` key
    // at all.
    state.messages.push({
      role: 'user',
      content,
      ...(attachments?.length && { attachments }),
      ...(chatVerb && { chatVerb }),
    });
  },
  /** Called when the server has received the last question. */
  askAiQuestionTaken(state: AskAiState) {
    // The stored question is found by its text. If the same text was stored twice, only the later
    // entry is removed.
    forgetUnsent(state, lastQuestion(state)?.content);
    if (state.unasked === conversationKey(state)) state.unasked = null;
  },
  askAiStreamStarted(state: AskAiState) {
    settle(state);
    // This empty message is the target for the deltas, which are dropped if no partial answer
    // exists.
    state.messages.push({ role: 'assistant', content: '', partial: true });
    state.status = 'streaming';
    state.transcriptStatus = 'loaded';
  },
  askAiTurnVerbSet(state: AskAiState, { payload }: PayloadAction<AskAiChatVerb>) {
    const answer = partialAnswer(state);
    if (answer) answer.chatVerb = payload;
  },
  askAiDeltaReceived(state: AskAiState, { payload: { text } }: PayloadAction<{ text: string }>) {
    const answer = partialAnswer(state);
    // Text that arrives after the answer was completed or cancelled finds no partial answer and is
    // ignored. An empty delta doesn't change the status text either.
    if (!answer || !text) return;
    answer.content += text;
    state.statusText = 'ask_ai_progress_writing';
  },
  askAiStatusChanged(state: AskAiState, { payload }: PayloadAction<{ statusText: string | null }>) {
    if (state.status === 'streaming') state.statusText = payload.statusText;
  },
  askAiStreamCompleted(
    state: AskAiState,
    { payload }: PayloadAction<{ answer?: string; citations?: Citation[]; metadata?: unknown }>,
  ) {
    const { answer, citations, metadata } = payload;
    const extras = metadata ? toAskAiTurnExtras(metadata) : {};
    // Leaves before anything is changed, so a second end neither adds the answer again nor marks
    // the conversation as unread again.
    if (isKnownEnd(state, extras.turnId, answer)) return;
    const partial = partialAnswer(state);
    // The user may have decided while the answer was still being written. The confirmation in the
    // metadata would replace the resolved one and ask again.
    if (partial?.confirmation?.resolved) delete extras.confirmation;
    const facts = { ...(citations?.length && { citations }), ...extras };
    // If `answer` is undefined, the streamed text stays. If there is no partial answer, for
    // example because it was broken off before any text came, the complete answer is added as a
    // new message.
    if (partial) Object.assign(partial, { content: answer ?? partial.content, ...facts, partial: false });
    else if (answer !== undefined) state.messages.push({ role: 'assistant', content: answer, ...facts });
    state.status = 'idle';
    state.statusText = null;
    // `partial` was changed in place, so it is the finished answer. Otherwise, the message just
    // added is the last one.
    const finished = partial ?? (answer === undefined ? null : state.messages.at(-1));
    const hasNews = Boolean(finished?.content.trim() || finished?.uiResponse);
    // An answer with neither text nor a UI response doesn't make the conversation unread.
    if (state.conversationId && hasNews)
      state.unreadConversationIds = putLast(state.unreadConversationIds, state.conversationId);
  },
  askAiAnswerExtrasReceived(state: AskAiState, { payload }: InConversation<{ turnId: string; followUps: unknown }>) {
    // Wrapping the value as metadata lets the same conversion check it as at the end of a stream.
    const { followUps } = toAskAiTurnExtras({ follow_ups: payload.followUps });
    // These extras come after the end of the answer. They are dropped if the user has switched to
    // another conversation or the turn hasn't finished here.
    const answer = payload.conversationId === state.conversationId ? finishedTurn(state, payload.turnId) : undefined;
    if (answer && followUps) answer.followUps = followUps;
  },
  askAiStreamFailed(state: AskAiState, { payload }: PayloadAction<{ message: string }>) {
    breakOff(state);
    state.status = 'error';
    state.error = payload.message;
  },
  askAiCancelled(state: AskAiState) {
    breakOff(state);
    state.status = 'idle';
  },
  askAiFailedTurnReplaced(
    state: AskAiState,
    { payload: { from, messages } }: PayloadAction<{ from: number; messages: AskAiMessageRecord[] }>,
  ) {
    // Only a failed turn can be replaced, and `from` must point to an existing message. With 6
    // messages, the valid values are 0 to 5.
    if (state.status !== 'error' || from < 0 || from >= state.messages.length) return;
    // This and the next step read the old question, so they must run before `splice` removes it.
    forgetUnsent(state, state.messages[from]?.content);
    if (messages.length > 0) dropSentFiles(state, state.messages[from]?.attachments);
    // Removes everything from `from` to the end. With 6 messages, `from` 4 and 2 replacements,
    // messages 0 to 3 stay and the result has 6 again.
    state.messages.splice(from, state.messages.length, ...messages);
    settle(state);
  },

  askAiConfirmationRequested(
    state: AskAiState,
    { payload }: PayloadAction<Pick<AskAiConfirmation, 'confirmationId' | 'message' | 'action' | 'entryTitle'>>,
  ) {
    // The request can arrive when no answer is being written. It is then attached to the last
    // answer, or gets its own message if the conversation has no answer yet.
    const answer = partialAnswer(state) ?? lastAnswer(state);
    if (answer) answer.confirmation = payload;
    else state.messages.push({ role: 'assistant', content: payload.message ?? '', confirmation: payload });
  },
  /**
   * Stores whether the user has allowed an action that the assistant proposed. Does nothing if another conversation has
   * been opened in the meantime.
   */
  askAiConfirmationResolved(
    state: AskAiState,
    {
      payload,
    }: PayloadAction<{ confirmationId: string; resolved: NonNullable<AskAiConfirmation['resolved']> } & Following>,
  ) {
    const asked = state.messages.find(
      ({ role, confirmation }) => role === 'assistant' && confirmation?.confirmationId === payload.confirmationId,
    );
    if (!asked?.confirmation) return;
    asked.confirmation.resolved = payload.resolved;
    followOn(state, asked, payload);
  },
  askAiFormResolved(
    state: AskAiState,
    { payload }: PayloadAction<{ index: number; formKey: string; form: AskAiFormOutcome } & Following>,
  ) {
    const answer = state.messages[payload.index];
    // An index beyond the end gives undefined, so this check also covers a transcript that has
    // become shorter.
    if (answer?.role !== 'assistant') return;
    // Outcomes of other forms in the same answer are kept, while a second outcome for the same
    // `formKey` replaces the first.
    answer.forms = { ...answer.forms, [payload.formKey]: payload.form };
    followOn(state, answer, payload);
  },
  askAiMessageRated(
    state: AskAiState,
    { payload }: PayloadAction<{ turnId: string; rating: 'up' | 'down'; details?: AskAiFeedbackDetails }>,
  ) {
    const answer = answerOfTurn(state, payload.turnId);
    if (!answer) return;
    answer.feedback = payload.rating;
    // Details belong to a negative rating, so a positive one deletes them. A 'down' without
    // details keeps those given before.
    if (payload.rating === 'up') delete answer.feedbackDetails;
    else if (payload.details) answer.feedbackDetails = payload.details;
  },
  askAiMessageEscalated(state: AskAiState, { payload }: PayloadAction<{ turnId: string }>) {
    const answer = answerOfTurn(state, payload.turnId);
    if (answer) answer.escalated = true;
  },
  askAiAnswerPosted({ messages }: AskAiState, { payload }: PayloadAction<{ turnId: string }>) {
    // Destructuring doesn't copy the `chatVerb` object, so setting `posted` changes the message
    // itself.
    for (const { role, turnId, chatVerb } of messages)
      if (role === 'assistant' && turnId === payload.turnId && chatVerb) chatVerb.posted = true;
  },
  askAiAnswerRead(state: AskAiState, { payload }: PayloadAction<{ conversationId: string }>) {
    state.unreadConversationIds = putLast(state.unreadConversationIds, payload.conversationId, false);
  },
  askAiLatestRequested(state: AskAiState) {
    // The number grows with each request, so a repeated request also changes the state.
    state.latestRequestTick += 1;
    // Deletes the saved scroll position. Otherwise, a conversation that isn't rendered yet would open at this position
    // instead of at its end.
    delete state.conversationViews[conversationKey(state)]?.position;
  },

  /** Opens a new chat. A draft from a previous new chat without questions is moved to this chat. */
  askAiNewChatStarted(state: AskAiState) {
    // An `unasked` of '' needs no move, because the input of a chat without an id is already
    // stored under ''.
    if (state.unasked) moveUnsentInput(state, state.unasked, '');
    showConversation(state, null, 'idle');
    state.unasked = '';
    state.newChatBecame = null;
    // Has to follow `showConversation`, because it returns the questions of the conversation that
    // is current at that moment.
    returnQuestionsToDraft(state);
  },
  /**
   * Called when the server has created the new chat, even if the user has opened another conversation in the meantime.
   */
  askAiNewChatMade(state: AskAiState, { payload: { conversationId } }: PayloadAction<{ conversationId: string }>) {
    if (state.conversationId === null) {
      adoptConversationId(state, conversationId);
      // The messages on screen are those of the new chat, so there is no history to wait for.
      state.transcriptStatus = 'loaded';
    } else moveUnsentInput(state, '', conversationId);
    // The chat counts as unasked until the server takes a question or a history with messages is
    // loaded. Until then, starting another new chat carries its input over.
    state.unasked = conversationId;
    state.newChatBecame = conversationId;
  },
  askAiThreadResumed(state: AskAiState, { payload }: PayloadAction<{ conversationId: string }>) {
    // The transcript stays empty and 'loading' until the history arrives, even if messages were
    // set aside for this conversation.
    showConversation(state, payload.conversationId, 'loading');
  },
  askAiConversationCleared(state: AskAiState) {
    const key = conversationKey(state);
    delete state.draftQuotes[key];
    delete state.conversationViews[key];
    delete state.questionEdits[key];
    delete state.unsent[key];
    // Without this, the next loaded history could take over local facts from the cleared messages.
    // The text draft and pending files are not deleted here.
    delete state.leftMessages[key];
    state.unreadConversationIds = putLast(state.unreadConversationIds, key, false);
    state.heldChatVerb = null;
    state.messages = [];
    state.transcriptStatus = 'idle';
    settle(state);
  },
};
