// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { aiChatMessageAdded, aiChatStreamStarted, meetingUpserted } from '../aiNotepadSlice';
import { notepadChatCitation, notepadChatStream } from '../notepadChatStream';
import { noteWindowIdFromLocation } from '../noteWindow/noteWindowIdentity';
import { aNote } from '../testRecords';
import { aiChatScopeFor } from './aiChatScope';
import { askAiAboutMeeting, setAiChatScope } from './aiChatScopeThunks';

const { dispatch, getState } = store;
/**
 * A function, because each change replaces the state, and a stored scope would be outdated after
 * the next dispatch.
 */
const scope = () => getState().aiNotepad.aiChatScope;
/**
 * `has_ai_lifecycle: false` makes the note available to the chat without the status 'completed'.
 */
const inTeam = { notebook: { id: 3 }, has_ai_lifecycle: false };

// The tests share one store, so the state is reset first. Note 5 can be asked about, while note 6
// is still being processed.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(meetingUpserted(aNote(5, inTeam)));
  dispatch(meetingUpserted(aNote(6, { status: 'processing' })));
});

test('opens the AI chat about a note, or continues the conversation if it already covers the note', () => {
  expect(dispatch(askAiAboutMeeting(6))).toBe(false);
  expect(getState().aiNotepad.askAiPanelOpen).toBe(false);
  // The note was stored with the number 5 and is also found by the string '5'. The scope holds the
  // ID as a string.
  expect(dispatch(askAiAboutMeeting('5'))).toBe(true);
  expect([scope().mode, scope().meetingId, getState().aiNotepad.askAiPanelOpen]).toEqual(['meeting', '5', true]);

  dispatch(setAiChatScope(aiChatScopeFor('notebook', aNote(5, inTeam))));
  // Has to follow the change of scope, which clears the conversation. With a message present, the
  // notebook scope already covers note 5 and stays. Without one, the scope would switch to the
  // note.
  dispatch(aiChatMessageAdded({ content: 'Why?' }));
  dispatch(askAiAboutMeeting(5));
  expect([scope().mode, getState().aiNotepad.aiChat.messages.length]).toEqual(['notebook', 1]);
});

test('cancels a running AI response when the user changes which notes the chat searches', () => {
  const controller = new AbortController();
  const abort = vi.spyOn(controller, 'abort');
  // Stands in for a running request. The streaming status set next is what makes the change of
  // scope cancel it.
  notepadChatStream.controller = controller;
  dispatch(aiChatStreamStarted());
  dispatch(setAiChatScope(aiChatScopeFor('all', null)));
  expect(abort).toHaveBeenCalledOnce();
  expect(getState().aiNotepad.aiChat.messages).toEqual([]);
});

test('reads the quoted text and its position from a citation of the AI', () => {
  // Numeric IDs become strings, and the empty excerpt gives way to `text`.
  const citation = { transcript_segment_id: 42, meeting_id: 7, excerpt: '', text: 'Said' };
  expect(notepadChatCitation(citation)).toEqual({ segmentId: '42', meetingId: '7', text: 'Said' });
  expect([notepadChatCitation({}), notepadChatCitation(null)]).toEqual([null, null]);
});

// An ID of 65 letters or one with a dot is refused, just like a missing one.
test.each([
  ['?noteWindow=local-a_1', 'local-a_1'],
  [`?noteWindow=${'a'.repeat(65)}`, null],
  ['?noteWindow=a.b', null],
  ['', null],
])('a window whose URL has the query %j shows the note %j', (query, id) => {
  expect(noteWindowIdFromLocation(query)).toBe(id);
});
