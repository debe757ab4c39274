/*
 * Connects the shown note to the store and draws its page along with its dialogs. `MeetingDetail`
 * finds the note, `KeyedNote` gives it a key, and `ShownNote` reads the selectors and passes data
 * and callbacks down. The page's actions and the chat offer both open dialogs through the one
 * `dialog` state, and the dialogs clear it through `close`. Two counters carry events from one
 * child to another.
 */
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { deliverMenuCommand } from '../../navigation/menuCommands';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import type { Id } from '../../server/endpoints/pathParts';
import { CustomerAccountModal } from '../account/CustomerAccountModal';
import { LogActivityModal } from '../account/LogActivityModal';
import { detailTabChanged, transcriptDrawerToggled } from '../aiNotepadSlice';
import { regenerateAll, regenerateArtifactAsync } from '../artifacts/regenerate';
import { NotepadAskAiChat } from '../chat/NotepadAskAiChat';
import { ChatOffer } from '../chatOffer/ChatOffer';
import { renameMeetingAsync } from '../list/changeMeeting';
import { DeleteNoteConfirm } from '../list/DeleteNoteConfirm';
import { showNotesList } from '../list/showNotesList';
import { saveRecordingAsMeeting } from '../meetingAssistant/handover/saveRecordingAsMeeting';
import { noteNotebook } from '../notebooks/noteNotebook';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { useNoteKey } from '../opening/useNoteKey';
import { findSavedRecording } from '../recording/savedRecordings';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { SuggestedChat } from '../records/sharingRecords';
import { selectHasUploadFailed, selectIsFileUploading } from '../selectors/captureSelectors';
import {
  selectHasUnsentText,
  selectIsNoteUnloaded,
  selectNoteHasContent,
  selectRealtimeArtifactStatuses,
  selectTranscriptDrawer,
} from '../selectors/contentSelectors';
import { selectDetailTab, selectNotebooks } from '../selectors/meetingSelectors';
import { selectCanEditMeeting } from '../selectors/permissionSelectors';
import { SendToChatModal } from '../sendToChat/SendToChatModal';
import { ShareMeetingModal } from '../sharing/ShareMeetingModal';
import { TranscriptDrawerBody } from '../transcript/TranscriptDrawerBody';
import { LeaveNoteDialog } from './LeaveNoteDialog';
import { NotePage } from './NotePage';
import { type NoteDialog, useNoteActions, useNoteCopyActions } from './useNoteActions';
import { useRedoNotes } from './useRedoNotes';
import { useShownMeeting } from './useShownMeeting';

interface MeetingDetailContainerProps {
  onOpenNotebook?: (id: Id) => void;
}

interface ShownNoteProps extends MeetingDetailContainerProps {
  meeting: NotepadMeeting;
}

function ShownNote({ meeting, onOpenNotebook }: ShownNoteProps) {
  const dispatch: AppDispatch = useDispatch();
  const { id } = meeting;
  const isOnline = useSelector(selectIsOnline);
  const activeTab = useSelector(selectDetailTab);
  const notebooks = useSelector(selectNotebooks).items;
  const artifactStatuses = useSelector((state: RootState) => selectRealtimeArtifactStatuses(state, id));
  const hasNote = useSelector((state: RootState) => selectNoteHasContent(state, id));
  const isNoteWaiting = useSelector((state: RootState) => selectHasUnsentText(state, id));
  const isUnread = useSelector((state: RootState) => selectIsNoteUnloaded(state, id));
  const canEdit = useSelector((state: RootState) => selectCanEditMeeting(state, id));
  const lacksFile = useSelector((state: RootState) => selectHasUploadFailed(state, id));
  const isFileComing = useSelector((state: RootState) => selectIsFileUploading(state, id));
  const isTranscriptOpen = useSelector(selectTranscriptDrawer).open;
  // `includes` compares strictly, so the ID is converted first: the number 42 wouldn't match '42'.
  const isLeaving = useSelector(({ aiNotepad }: RootState) => aiNotepad.leavingNotes.includes(String(id)));
  const isAskAiOpen = useSelector(({ aiNotepad }: RootState) => aiNotepad.askAiPanelOpen);

  // Names the open dialog, or null for none. As there is one value for all of them, opening a
  // dialog replaces the one before, and two can't be open together.
  const [dialog, setDialog] = useState<NoteDialog | null>(null);
  // The chat that the user previewed in the offer. It stays set after the dialog closes, so it has
  // to be cleared when sending starts from the actions instead.
  const [suggested, setSuggested] = useState<SuggestedChat | null>(null);
  // Goes up with each post to the suggested chat. A counter, unlike a flag, also gives `ChatOffer`
  // a new value for the second post.
  const [postedNonce, setPostedNonce] = useState(0);
  // Goes up each time the user chooses to listen, so a repeated request also reaches the page as a
  // changed value.
  const [playNonce, setPlayNonce] = useState(0);
  const close = () => setDialog(null);
  const isUnsaved = findSavedRecording(String(id)) !== null;
  // A failed upload takes precedence: if the recording is unsaved as well, only the upload message
  // is shown. With neither problem this is false, which is passed to the page as undefined.
  const failure = lacksFile ? 'ai_notepad_upload_failed' : isUnsaved && 'ai_notepad_recording_save_failed';

  const { artifacts, actionItems, onCopySection, onCopyNotes } = useNoteCopyActions(meeting);
  // Supplies two parts that are drawn in different places. The menu goes to the sections and is
  // left out after a failed upload, while the dialogs are drawn at the end in any case.
  const redo = useRedoNotes(meeting, isOnline);
  const actions = useNoteActions(meeting, {
    isOnline,
    onCopyNotes,
    onOpenDialog(opened) {
      // Without this, a chat from an earlier preview would be passed to the send dialog although
      // the user opened it from the actions.
      if (opened === 'send') setSuggested(null);
      setDialog(opened);
    },
    onListen: () => setPlayNonce((count) => count + 1),
  });

  return (
    <>
      <NotePage
        meeting={meeting}
        isLeaving={isLeaving}
        notebook={noteNotebook(meeting, notebooks)}
        onOpenNotebook={onOpenNotebook}
        onRename={
          canEdit && isOnline && !isLocalNoteId(id)
            ? (title) => void dispatch(renameMeetingAsync(id, title))
            : undefined
        }
        actions={actions}
        sections={{
          activeTab,
          onTabChange: (tab) => dispatch(detailTabChanged({ tab })),
          artifacts,
          actionItems,
          artifactStatuses,
          onRegenerateArtifact: (type) => void dispatch(regenerateArtifactAsync(String(id), type)),
          showNoteSection: hasNote,
          isNoteWaiting,
          isUnread,
          isFileComing,
          isOnline,
          onCopySection,
          redoMenu: lacksFile ? null : redo.menu,
          onRetryProcessing() {
            // Checks in the same order as `failure`, so that retrying fits the message shown.
            // After a failed upload, the user goes to the list and the upload command is
            // delivered. An unsaved recording is saved as a meeting. Otherwise everything is
            // regenerated.
            if (lacksFile) {
              dispatch(showNotesList());
              deliverMenuCommand('notepad.upload');
            } else if (isUnsaved) void dispatch(saveRecordingAsMeeting(String(id)));
            else void dispatch(regenerateAll(String(id)));
          },
        }}
        failure={failure ? translator.__(failure) : undefined}
        transcriptDrawer={<TranscriptDrawerBody mode="meeting" meetingId={id} />}
        transcriptOpen={isTranscriptOpen}
        onToggleTranscript={() => dispatch(transcriptDrawerToggled())}
        askAiPanel={<NotepadAskAiChat meetingId={id} />}
        askAiOpen={isAskAiOpen}
        chatOffer={
          <ChatOffer
            meetingId={id}
            postedNonce={postedNonce}
            onPreview={(chat) => {
              // React applies both updates in one render, so the dialog opens with the chat
              // already in place.
              setSuggested(chat);
              setDialog('send');
            }}
          />
        }
        audioOverviewPlayNonce={playNonce}
      />
      <ShareMeetingModal meetingId={id} isOpen={dialog === 'share'} onClose={close} onCopyNotes={onCopyNotes} />
      <SendToChatModal
        meetingId={id}
        isOpen={dialog === 'send'}
        suggested={suggested}
        onSent={(roomId) => {
          // A post to some other chat must not count as accepting the offer. Both IDs are
          // converted to strings, so 7 and '7' are the same room.
          if (String(roomId) === String(suggested?.room_id)) setPostedNonce((count) => count + 1);
        }}
        onClose={close}
      />
      <DeleteNoteConfirm meetingId={dialog === 'delete' ? id : null} onClose={close} />
      <LeaveNoteDialog meeting={meeting} isOpen={dialog === 'leave'} onClose={close} />
      <CustomerAccountModal meetingId={id} isOpen={dialog === 'account'} onClose={close} />
      <LogActivityModal meetingId={id} isOpen={dialog === 'log'} onClose={close} />
      {redo.dialogs}
    </>
  );
}

/**
 * A component of its own, because a key only works when it is set from outside. When the key
 * changes, React mounts a new `ShownNote`, so an open dialog, the suggested chat and the counters
 * don't carry over to another note. The key comes from `useNoteKey` rather than directly from the
 * ID, so that hook decides when this state is dropped.
 */
function KeyedNote(props: ShownNoteProps) {
  return <ShownNote key={useNoteKey(props.meeting.id)} {...props} />;
}

export const MeetingDetailContainer = withErrorHandler(function MeetingDetail(props: MeetingDetailContainerProps) {
  const meeting = useShownMeeting();
  // Draws nothing while there is no note to show.
  return meeting && <KeyedNote meeting={meeting} {...props} />;
});
