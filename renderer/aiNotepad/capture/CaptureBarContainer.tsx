/*
 * Turns three kinds of request (a menu choice passed as a prop, a registered menu command and
 * dropped files) into an open dialog or a dispatched thunk. Uploads, meeting recordings and drops
 * first pass through `runWithConsent`, which parks them in `waiting` while the consent notice is
 * owed. Accepting the notice runs the parked action, and dismissing it drops the action. Pasting,
 * quick notes and dictation don't take this path. The parent owns the requests and is told as soon
 * as one is taken.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { registerMenuCommandHandler } from '../../navigation/menuCommands';
import type { Id } from '../../server/endpoints/pathParts';
import { dictationOpened, pasteDismissed, quickNoteDismissed } from '../aiNotepadSlice';
import { recordMeetingAsync } from '../meetingAssistant/session/recordMeetingAsync';
import type { CaptureAction } from '../panel/listHeaderChoices';
import { grantCaptureConsent } from '../preferences/preferenceThunks';
import { selectConsentNoticeOwed, selectNotepadPreferences } from '../selectors/captureSelectors';
import { CaptureBar } from './CaptureBar';
import { CaptureConsentDialog } from './CaptureConsentDialog';
import { NewMeetingDialogContainer } from './NewMeetingDialogContainer';
import { PasteTranscriptDialog } from './PasteTranscriptDialog';
import { QuickMeetingNoteDialog } from './QuickMeetingNoteDialog';
import { transcribeTextAsync } from './transcribeTextAsync';
import { createQuickNoteAsync } from './typedNotes';
import { uploadDroppedFiles } from './uploadDroppedFiles';
import { isVoiceNoteAvailable } from './voiceNoteBlockReason';

interface CaptureBarContainerProps {
  /** The user's choice in the menu for new notes. */
  requestedAction: CaptureAction | null;
  onRequestedActionHandled: () => void;
  /** Notebook for new notes, or null. */
  notebookId: Id | null;
  droppedFiles: readonly File[] | null;
  onDroppedFilesHandled: () => void;
}

/** Action that runs once the user has accepted the company's recording notice. */
type Waiting = { kind: 'upload' } | { kind: 'record_meeting' } | { kind: 'drop'; files: readonly File[] };

function Capture(props: CaptureBarContainerProps) {
  const { requestedAction, onRequestedActionHandled, notebookId, droppedFiles, onDroppedFilesHandled } = props;
  const dispatch: AppDispatch = useDispatch();
  // `paste` is shared with the dialog for new meetings, which submits its text through the same
  // thunk. Its phase can therefore change while the paste dialog is closed.
  const { paste, quickNote } = useSelector(({ aiNotepad }: RootState) => aiNotepad.capture);
  const isConsentOwed = useSelector(selectConsentNoticeOwed);
  const notice = useSelector(selectNotepadPreferences)?.policy?.consent_notice_text ?? null;
  const hasVoiceNotes = useSelector(isVoiceNoteAvailable);
  const [dialog, setDialog] = useState<'upload' | 'paste' | 'quick_note' | null>(null);
  const [waiting, setWaiting] = useState<Waiting | null>(null);
  // Leaves the key out when there is no notebook, so that the object can be spread into options or
  // passed on as it is.
  const inNotebook = notebookId === null ? {} : { notebookId };

  // For an upload this only opens the dialog, where the user still has to choose a file. The other
  // two kinds start their work at once.
  function run(action: Waiting): void {
    if (action.kind === 'upload') setDialog('upload');
    else if (action.kind === 'drop') void dispatch(uploadDroppedFiles(action.files, notebookId));
    else void dispatch(recordMeetingAsync('new-menu', inNotebook));
  }
  // There is room for one waiting action, so a later request replaces an earlier one that hasn't
  // been accepted yet.
  const runWithConsent = (action: Waiting) => (isConsentOwed ? setWaiting(action) : run(action));

  // `waiting` keeps the value from the render that created this function. Clearing the state first
  // closes the notice, yet the lines below still see the action.
  async function accept(): Promise<void> {
    setWaiting(null);
    const granted = dispatch(grantCaptureConsent());
    // Waits until the consent has been stored, because a meeting can't be recorded without it.
    if (waiting?.kind === 'record_meeting') await granted;
    // An upload or a drop gets here without waiting for the consent request to finish.
    if (waiting) run(waiting);
  }

  // As an effect event, this reads the current consent, notebook and voice note state without
  // making the effects below depend on them. Otherwise, a change of notebook could repeat an old
  // request.
  const handleAction = useEffectEvent((action: CaptureAction) => {
    onRequestedActionHandled();
    if (action === 'upload' || action === 'record_meeting') runWithConsent({ kind: action });
    else if (action !== 'record') setDialog(action);
    else if (hasVoiceNotes) dispatch(dictationOpened({ autoStart: true, notebookId }));
  });
  // Runs only when the value changes. The parent must go back to null in between, or choosing the
  // same action twice would have no effect the second time.
  useEffect(() => {
    if (requestedAction) handleAction(requestedAction);
  }, [requestedAction]);

  // Commands from other parts of the app: `notepad.recordMeeting` when the user must first accept the company's notice,
  // and `notepad.upload` to retry an interrupted upload.
  useEffect(() => registerMenuCommandHandler('notepad.recordMeeting', () => handleAction('record_meeting')), []);
  // The empty dependency list registers once per mount, and React calls the returned function on
  // unmount.
  useEffect(() => registerMenuCommandHandler('notepad.upload', () => handleAction('upload')), []);

  // An empty list is still reported as handled, but it neither opens the notice nor starts an
  // upload.
  const take = useEffectEvent((files: readonly File[]) => {
    onDroppedFilesHandled();
    if (files.length) runWithConsent({ kind: 'drop', files });
  });
  useEffect(() => {
    if (droppedFiles) take(droppedFiles);
  }, [droppedFiles]);

  return (
    <>
      <CaptureBar />
      <CaptureConsentDialog
        isOpen={waiting !== null}
        noticeText={notice}
        onAccept={() => void accept()}
        onDismiss={() => setWaiting(null)}
      />
      <NewMeetingDialogContainer
        isOpen={dialog === 'upload'}
        defaultNotebookId={notebookId}
        onClose={() => setDialog(null)}
      />
      <PasteTranscriptDialog
        isOpen={dialog === 'paste'}
        phase={paste.phase}
        reason={paste.reason}
        onSubmit={(transcript, title, note) =>
          void dispatch(transcribeTextAsync(transcript, title || undefined, note || undefined, inNotebook))
        }
        onClose={() => {
          // The open state is local, but the phase and the reason live in the store, so closing
          // has to update both.
          setDialog(null);
          dispatch(pasteDismissed());
        }}
      />
      <QuickMeetingNoteDialog
        isOpen={dialog === 'quick_note'}
        phase={quickNote.phase}
        reason={quickNote.reason}
        onSubmit={(text, title) =>
          void dispatch(createQuickNoteAsync(text, { structureWithAi: true, ...(title && { title }), ...inNotebook }))
        }
        onClose={() => {
          setDialog(null);
          dispatch(quickNoteDismissed());
        }}
      />
    </>
  );
}

/**
 * The check sits outside `Capture`, so without the feature its hooks don't run and no menu
 * commands are registered.
 */
export function CaptureBarContainer(props: CaptureBarContainerProps) {
  return AppNav.Get().useAiNotepad ? <Capture {...props} /> : null;
}
