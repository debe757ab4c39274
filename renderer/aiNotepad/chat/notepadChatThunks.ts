import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import type { Id } from '../../server/endpoints/pathParts';
import { requireResponse } from '../../server/requireResponse';
import {
  aiChatCancelled,
  aiChatCitationReceived,
  aiChatDeltaReceived,
  aiChatHistoryLoaded,
  aiChatMessageAdded,
  aiChatQuestionReturned,
  aiChatStreamCompleted,
  aiChatStreamFailed,
  aiChatStreamStarted,
  askAiPanelToggled,
} from '../aiNotepadSlice';
import { analyticsMeetingId } from '../analyticsMeetingId';
import { notepadChatCitation, notepadChatStream } from '../notepadChatStream';
import { selectAiChatMeetingId, selectAiChatScope, selectAiChatStatus } from '../selectors/contentSelectors';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import type { NotepadQuestion } from '../service/operations/chatAndAudio';
import type { AiChatCitation, AiChatScope } from '../state/detailState';
import { type AiChatScopeKind, aiChatScopeFor, aiChatScopeRelation, canAskAiAboutMeeting } from './aiChatScope';
import { setAiChatScope } from './aiChatScopeThunks';
import { streamNotepadChat } from './aiNotepadChatClient';
import { hideQuestionWhileSending, returnQuestion } from './questionDrafts';

function scopeFields({ mode, meetingId, notebookId, from, to }: AiChatScope): Omit<NotepadQuestion, 'message'> {
  if (mode === 'meeting' && meetingId) return { meetingId };
  if (mode === 'notebook' && notebookId) return { sourceScope: 'notebook', notebookId };
  if (mode === 'date_range') return { sourceScope: 'date_range', ...(from && { from }), ...(to && { to }) };
  return { sourceScope: 'all' };
}

const citationsOf = (citations: readonly unknown[] | null | undefined): AiChatCitation[] =>
  (citations ?? []).flatMap((citation) => notepadChatCitation(citation) ?? []);

interface Asking {
  signal: AbortSignal;
  isCurrent: () => boolean;
  /**
   * With true, the response has started, and the typed question is deleted. With false, the question appears in the
   * text field again. Only the first call has an effect.
   */
  onEnd: (isTaken: boolean) => void;
}

/** Adds the AI's response to the conversation while it arrives. Stops when the user has asked a newer question. */
async function takeAnswer(
  dispatch: AppDispatch,
  events: ReturnType<typeof streamNotepadChat>,
  { signal, isCurrent, onEnd }: Asking,
): Promise<void> {
  for await (const event of events) {
    onEnd(event.type === 'delta' || event.type === 'complete');
    if (!isCurrent()) return;
    if (signal.aborted || event.type === 'done') break;
    if (event.type === 'delta') dispatch(aiChatDeltaReceived({ text: event.text }));
    else if (event.type === 'error') {
      dispatch(aiChatStreamFailed({ message: event.message }));
      return;
    } else {
      for (const citation of citationsOf(event.citations)) dispatch(aiChatCitationReceived(citation));
      dispatch(aiChatStreamCompleted());
      return;
    }
  }
  if (isCurrent()) dispatch(aiChatCancelled());
}

function trackQuestion(state: RootState, context: object): void {
  const status = selectMeetingById(state, selectAiChatMeetingId(state))?.status;
  const event = { event: 'ai_chat_message', meeting_status: status ?? 'cross_meeting' };
  trackAnalyticsEvent({ ...event, msg_index: notepadChatStream.messageCount }, context);
  notepadChatStream.messageCount += 1;
}

/**
 * Sends a question to the AI chat, and cancels the response to an earlier question. `typedIn` is the note next to which
 * the question was typed, or undefined for a suggested question.
 */
export const sendNotepadChatMessage =
  (message: string, { typedIn }: { typedIn?: Id } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    if (!sessionId) {
      log.warn('[aiNotepad/thunks.chat]', 'No sessionId for AI chat');
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    const scope = selectAiChatScope(getState());
    const noteId = selectAiChatMeetingId(getState());
    const context = noteId === null ? {} : { meeting_id: analyticsMeetingId(noteId) };
    const controller = new AbortController();
    notepadChatStream.controller?.abort();
    const sentAt = Date.now();
    Object.assign(notepadChatStream, { controller, sentAt });
    const isCurrent = () => notepadChatStream.controller === controller;

    dispatch(aiChatMessageAdded({ content: message }));
    dispatch(aiChatStreamStarted());
    trackQuestion(getState(), context);
    const question = { sessionId, message, ...scopeFields(scope) };
    const settle = typedIn === undefined ? null : hideQuestionWhileSending(typedIn);
    let isOpen = settle !== null;
    const onEnd = (isTaken: boolean) => {
      if (!isOpen) return;
      isOpen = false;
      settle?.(isTaken);
      if (!isTaken && isCurrent()) dispatch(aiChatQuestionReturned({ content: message }));
    };
    await takeAnswer(dispatch, streamNotepadChat(question, controller), {
      signal: controller.signal,
      isCurrent,
      onEnd,
    });
    onEnd(false);
    if (controller.signal.aborted) {
      const elapsed = Math.max(0, Date.now() - sentAt);
      trackAnalyticsEvent({ event: 'ai_chat_stream_canceled', elapsed_ms: elapsed }, context);
      // The server doesn't store a question whose response was cancelled. If the user has opened another note, the
      // conversation doesn't contain the question any more either.
      const hasLeft = stillSignedIn() && selectAiChatScope(getState()) !== scope;
      if (hasLeft && typedIn !== undefined) returnQuestion(typedIn, message);
    }
    if (isCurrent()) notepadChatStream.controller = null;
  };

export const loadNotepadChatHistory =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    if (!sessionId) return;
    const stillSignedIn = whileSignedIn(getState);
    const { messageCount } = notepadChatStream;
    try {
      const messages = requireResponse(await aiNotepadService.getChatHistory(sessionId, meetingId));
      const isStillAsked = stillSignedIn() && selectAiChatMeetingId(getState()) === String(meetingId);
      // If the user has asked a question while the history was loading, the history doesn't contain it. The
      // conversation on the screen then stays.
      const isTalking =
        selectAiChatStatus(getState()) === 'streaming' || notepadChatStream.messageCount !== messageCount;
      if (!isStillAsked || isTalking) return;
      const known = messages.map(({ role, content, citations }) => ({
        role,
        content,
        citations: citationsOf(citations),
      }));
      dispatch(aiChatHistoryLoaded({ messages: known }));
    } catch (failure) {
      log.warn('[aiNotepad/thunks.chat]', 'load chat history failed', failure);
    }
  };

export const changeAskScope =
  (meetingId: Id, kind: AiChatScopeKind): AppThunk =>
  (dispatch, getState) => {
    const note = selectMeetingById(getState(), meetingId);
    if (note && aiChatScopeRelation(selectAiChatScope(getState()), note) !== kind)
      dispatch(setAiChatScope(aiChatScopeFor(kind, note)));
  };

/**
 * Switches the open AI chat to the shown note, unless it already searches that note. Closes the chat if the AI can't
 * answer questions about the note.
 */
export const keepAskScopeOnNote =
  (meetingId: Id): AppThunk =>
  (dispatch, getState) => {
    const note = selectMeetingById(getState(), meetingId);
    if (!note || !getState().aiNotepad.askAiPanelOpen) return;
    if (!canAskAiAboutMeeting(note)) {
      dispatch(askAiPanelToggled(false));
      return;
    }
    const scope = selectAiChatScope(getState());
    if (aiChatScopeRelation(scope, note) !== null) return;
    dispatch(setAiChatScope(aiChatScopeFor(scope.mode === 'notebook' ? 'notebook' : 'note', note)));
  };
