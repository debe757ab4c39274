import { useEffect, useLayoutEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { hasJustWrittenIn } from '../../foundation/inputGuard/writing';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteEditorFocused, noteEditorLeft, noteEditorOpened } from '../aiNotepadSlice';
import { allowEditorReplacement } from '../detail/useKeepActiveEditor';
import { selectCanEditMeeting, selectMeetingById, selectNoteEditor, selectNoteHtml } from '../notepadSelectors';
import { useNoteKey } from '../opening/useNoteKey';
import { stableMeetingId } from '../outbox/serverIds';
import { appendToNoteAsync } from '../saving/appendToNoteAsync';
import { flushNoteOnUnload, saveNote, saveNoteNow, saveNoteSoon } from '../saving/saveNote';
import { addTypedChange } from '../saving/startSavingNoteDrafts';
import { type NoteEditorHandle, NoteEditorSurface } from './NoteEditorSurface';
import { rememberPlace } from './placeInNote';
import { uploadEditorImage } from './uploadEditorImage';

interface NoteEditorProps {
  meetingId: Id;
  externalToolbar?: HTMLElement | null;
}

export function NoteEditor({ meetingId, externalToolbar }: NoteEditorProps) {
  const dispatch = useDispatch<AppDispatch>();
  const surface = useRef<NoteEditorHandle>(null);
  const editor = useSelector((state: RootState) => selectNoteEditor(state, meetingId));
  const html = useSelector((state: RootState) => selectNoteHtml(state, meetingId));
  const stored = useSelector((state: RootState) => selectMeetingById(state, meetingId)?.notes_html);
  const mayEdit = useSelector((state: RootState) => selectCanEditMeeting(state, meetingId));
  const isFocusWanted = useSelector(
    ({ aiNotepad }: RootState) => String(aiNotepad.noteEditorFocusFor) === String(meetingId),
  );
  const draft = `note ${stableMeetingId(meetingId)}`;
  const place = useSelector(({ aiNotepad }: RootState) => aiNotepad.placeInNote);
  // Editing is blocked until the text has loaded. Otherwise the user's first words would replace the whole note.
  const isLoaded = typeof stored === 'string' || editor?.draft != null;

  // A layout effect, so that the editor is up to date before the browser paints it.
  useLayoutEffect(() => {
    if (typeof stored === 'string') dispatch(noteEditorOpened({ meetingId, notes: stored }));
  }, [dispatch, meetingId, stored]);

  useEffect(() => {
    const flush = () => {
      surface.current?.flush();
      if (!dispatch(flushNoteOnUnload(meetingId))) void dispatch(saveNoteNow(meetingId));
    };
    addEventListener('beforeunload', flush);
    return () => removeEventListener('beforeunload', flush);
  }, [dispatch, meetingId]);

  useEffect(
    () => () => {
      void dispatch(saveNote(meetingId));
    },
    [dispatch, meetingId],
  );

  return (
    <NoteEditorSurface
      key={useNoteKey(meetingId)}
      handle={surface}
      draft={draft}
      html={html}
      saveStatus={editor?.status ?? 'idle'}
      canEdit={mayEdit && isLoaded}
      externalToolbar={externalToolbar}
      autoFocus={isFocusWanted}
      place={place}
      onLeft={(quill) => dispatch(rememberPlace(meetingId, quill, noteEditorLeft))}
      onAutoFocused={() => {
        // Lets a finished AI outline replace the editor even though the editor has the keyboard focus. It got the focus
        // automatically, so the user may not be typing. But if a recording has ended by itself, they may be in the
        // middle of a sentence.
        if (!hasJustWrittenIn(draft)) allowEditorReplacement();
        dispatch(noteEditorFocused());
      }}
      onUploadImage={(file) => dispatch(uploadEditorImage(meetingId, file))}
      onLateChange={(base, changed) => void dispatch(appendToNoteAsync(meetingId, base, changed))}
      onChange={(base, written) => {
        dispatch(addTypedChange(meetingId, base, written));
        dispatch(saveNoteSoon(meetingId));
      }}
    />
  );
}
