/*
 * Connects the dialog for new meetings to the store and turns its callbacks into thunks. Each
 * opening requests the notebooks. Until they have loaded, the list is built from the notebooks
 * that the notes mention, so the user can already choose one. A file and a text take separate
 * thunks, but only the text's phase and reason come back to the dialog.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { pasteDismissed } from '../aiNotepadSlice';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { selectNotepadConfig, selectPastePhase, selectPasteReason } from '../selectors/captureSelectors';
import { selectNotebooks, selectNotebooksOfMeetings } from '../selectors/meetingSelectors';
import { NewMeetingDialog } from './NewMeetingDialog';
import { transcribeTextAsync } from './transcribeTextAsync';
import { uploadAudioAsync } from './uploadAudioAsync';

interface NewMeetingDialogContainerProps {
  isOpen: boolean;
  onClose: () => void;
  defaultNotebookId: Id | null;
}

export function NewMeetingDialogContainer({ isOpen, onClose, defaultNotebookId }: NewMeetingDialogContainerProps) {
  const dispatch: AppDispatch = useDispatch();
  const { loaded, items } = useSelector(selectNotebooks);
  // This selector reads all notes, so it runs only while the dialog is open.
  const named = useSelector((state: RootState) => (isOpen && !loaded ? selectNotebooksOfMeetings(state) : null));
  // Turns null into undefined, because the dialog's default limit applies only to undefined.
  const limit = useSelector(selectNotepadConfig)?.max_upload_size_mb ?? undefined;
  const pastePhase = useSelector(selectPastePhase);
  const pasteReason = useSelector(selectPasteReason);
  // Depends on `isOpen`, so reopening the dialog requests the list again, while closing it
  // requests nothing.
  useEffect(() => {
    if (isOpen) void dispatch(loadNotebooksAsync());
  }, [dispatch, isOpen]);
  return (
    <NewMeetingDialog
      isOpen={isOpen}
      notebooks={named?.map(({ id, name }) => ({ id, title: name })) ?? items}
      defaultNotebookId={defaultNotebookId}
      maxUploadSizeMb={limit}
      pastePhase={pastePhase}
      pasteRejectionReason={pasteReason}
      onUploadFile={(file, options) => void dispatch(uploadAudioAsync(file, options))}
      onTranscribeText={(text, { title, ...options }) =>
        void dispatch(transcribeTextAsync(text, title, undefined, options))
      }
      onPasteDismiss={() => dispatch(pasteDismissed())}
      onClose={onClose}
    />
  );
}
