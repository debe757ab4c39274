/*
 * Connects the AI chat panel to the store for one note. The note is looked up by its ID, and its
 * chat is mounted anew for another note. Effects then move the chat's scope to the note, load the
 * history and restore an unsent question. What the user types is kept as a draft per note, apart
 * from the conversation, which all notes share in the store.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { currentAccountKey } from '../../composer/unsent/composerDb';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import type { Id } from '../../server/endpoints/pathParts';
import { aiChatCleared, askAiPanelToggled } from '../aiNotepadSlice';
import { noteNotebook } from '../notebooks/noteNotebook';
import { cancelNotepadChatStream } from '../notepadChatStream';
import type { NotepadMeeting } from '../records/meetingRecords';
import {
  selectAiChatError,
  selectAiChatMeetingId,
  selectAiChatMessages,
  selectAiChatScope,
  selectAiChatStatus,
} from '../selectors/contentSelectors';
import { selectMeetingById, selectNotebooks } from '../selectors/meetingSelectors';
import { aiChatScopeRelation } from './aiChatScope';
import { NotepadAskAiPanel } from './NotepadAskAiPanel';
import {
  changeAskScope,
  keepAskScopeOnNote,
  loadNotepadChatHistory,
  sendNotepadChatMessage,
} from './notepadChatThunks';
import { openCitationInTranscript } from './openCitationInTranscript';
import { questionDrafts } from './questionDrafts';

function ChatOfNote({ note }: { note: NotepadMeeting }) {
  const dispatch: AppDispatch = useDispatch();
  const { id } = note;
  const [typed, onType, { show }] = useUnfinishedEntry(questionDrafts, String(id));
  const scope = useSelector(selectAiChatScope);
  // The history is loaded for this ID and not for `id`, because the conversation may cover
  // something other than the open note.
  const askedNoteId = useSelector(selectAiChatMeetingId);
  const notebook = noteNotebook(note, useSelector(selectNotebooks).items);
  const messages = useSelector(selectAiChatMessages);
  const status = useSelector(selectAiChatStatus);
  const error = useSelector(selectAiChatError);
  const isOnline = useSelector(selectIsOnline);
  const isStreaming = status === 'streaming';
  // Runs on mount and whenever streaming starts or ends. `now ||` lets text that is already in the
  // field win over the saved draft.
  useEffect(() => {
    // If a question couldn't be sent, puts it back into the text field.
    if (!isStreaming) show((now) => now || questionDrafts.read(currentAccountKey() ?? '', String(id)));
  }, [isStreaming, show, id]);
  useEffect(() => {
    dispatch(keepAskScopeOnNote(id));
  }, [dispatch, id]);
  // Without a single note to ask about, the ID is null and no history is loaded. A changed ID runs
  // this again.
  useEffect(() => {
    if (askedNoteId !== null) void dispatch(loadNotepadChatHistory(askedNoteId));
  }, [dispatch, askedNoteId]);
  return (
    <NotepadAskAiPanel
      scope={aiChatScopeRelation(scope, note)}
      // Null if only the notebook's name is known, because the chat needs the ID to search the notebook.
      notebookName={notebook && notebook.id !== null ? notebook.name : null}
      noteTitle={note.title?.trim() || translator.__('ai_notepad_untitled_note')}
      messages={messages}
      status={status}
      error={error}
      isOnline={isOnline}
      typed={typed ?? ''}
      onType={onType}
      onScopeChange={(kind) => dispatch(changeAskScope(id, kind))}
      onSend={(question) => {
        // Suggestions arrive here too, and they must not empty the field. The panel sends typed
        // text trimmed, so " Who? " in the field matches the question "Who?".
        const isTyped = question === typed?.trim();
        if (isTyped) show(null);
        void dispatch(sendNotepadChatMessage(question, isTyped ? { typedIn: id } : {}));
      }}
      onCancel={() => dispatch(cancelNotepadChatStream())}
      onClear={() => dispatch(aiChatCleared())}
      onClose={() => dispatch(askAiPanelToggled(false))}
      onCitationClick={(citation) => dispatch(openCitationInTranscript(citation))}
    />
  );
}

/**
 * Draws nothing while the note isn't in the store. The key remounts the chat for another note, so
 * refs and the typed text don't carry over.
 */
export function NotepadAskAiChat({ meetingId }: { meetingId: Id }) {
  const note = useSelector((state: RootState) => selectMeetingById(state, meetingId));
  return note && <ChatOfNote key={String(note.id)} note={note} />;
}
