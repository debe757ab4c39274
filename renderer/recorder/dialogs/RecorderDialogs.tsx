/*
 * Keeps the state of the dialogs about a recording and offers the actions that open them. The
 * viewer and the share dialog get only an id, whereas the edit dialog opens after the recording
 * has been loaded. The viewer can also be opened from elsewhere through a request in the store,
 * which is cleared as soon as it is taken over. Deleting, saving and handing off run as thunks,
 * and their results decide which dialogs close. The caller must render the returned dialogs,
 * because the actions have nothing to show otherwise.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { useLast } from '../../foundation/controls/useLast';
import { log } from '../../foundation/log/log';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { copyRecordingLinkAsync } from '../cloud/copyRecordingLinkAsync';
import { deleteRecordingAsync, restoreCloudRecordingAsync } from '../cloud/deleteRecordings';
import { downloadRecordingAsync } from '../cloud/downloadRecordingAsync';
import type { RecorderActions } from '../library/RecorderActions';
import { sessionTokenOf } from '../recorderChecks';
import { normalizeVisibility, recorderErrorMessage } from '../recorderLabels';
import { selectRecorderHandoffs, selectRecorderSettings, selectRecorderViewerRequest } from '../recorderSelectors';
import { viewerRequestHandled } from '../recorderSlice';
import { openRecordingSurfaceAsync, updateRecordingAsync } from '../recordingActions';
import { openSendToChatPicker } from '../sendToChat';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import { RecorderShare } from '../share/RecorderShare';
import { RecorderViewer } from '../viewer/RecorderViewer';
import { openRecorderInBrowserAsync } from './openRecorderInBrowserAsync';
import { RecorderEditDialog } from './RecorderEditDialog';
import { RecorderHandoffChooser } from './RecorderHandoffChooser';
import { type EditForm, editChanges, editFormOf } from './recordingEdit';

/**
 * Returns a function that opens the recording in the editor. Null or undefined when the editor can't open this
 * recording.
 */
export type EditorOpener = (recording: Recording) => (() => void) | null | undefined;

interface RecorderDialogsOptions {
  annotateFor?: EditorOpener;
  trimFor?: EditorOpener;
}

/**
 * The recording as it was loaded, and the form values made from it. A save compares the form with
 * `initial`, so both have to come from the same response.
 */
interface Editing {
  recording: Recording;
  initial: EditForm;
}

/**
 * Describes a recording for the chat picker. Any kind other than a video is sent as an image, and
 * a missing `can_edit` counts as permission to edit.
 */
const sendSourceOf = ({ id, title, kind, can_edit, visibility }: Recording) => ({
  kind: 'recording' as const,
  recordingId: id,
  title,
  media: kind === 'video' ? ('video' as const) : ('image' as const),
  canEdit: can_edit !== false,
  visibility: normalizeVisibility(visibility) ?? undefined,
});

/**
 * A hook, although its name doesn't begin with "use". Returns the actions for recordings, and the dialogs to render.
 */
export function RecorderDialogs({ annotateFor, trimFor }: RecorderDialogsOptions = {}): {
  actions: RecorderActions;
  dialogs: ReactNode;
} {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const [viewed, setViewed] = useState<number | null>(null);
  const [shared, setShared] = useState<number | null>(null);
  const [editing, setEditing] = useState<Editing | null>(null);
  const [isSaving, setSaving] = useState(false);
  const [used, setUsed] = useState<Recording | null>(null);
  // The chooser takes its title from here, because `used` is already null when it closes.
  const lastUsed = useLast(used);
  const handoffs = useSelector(selectRecorderHandoffs);
  // Downloads count as allowed until the settings have been loaded.
  const downloadsEnabledByTenant = useSelector(selectRecorderSettings)?.allowDownloads ?? true;

  const requested = useSelector(selectRecorderViewerRequest);
  // Clearing the request makes it possible to ask for the same recording again: the value goes
  // from 5 to null and back to 5, so the effect runs a second time.
  useEffect(() => {
    if (requested === null) return;
    setViewed(requested);
    dispatch(viewerRequestHandled());
  }, [requested, dispatch]);

  // The dependencies don't change between renders, so there is one `actions` object and one
  // `wanted`. All calls of `edit` share that variable, which is how an older call notices a newer
  // one.
  const actions = useMemo<RecorderActions>(() => {
    let wanted: number | null = null;
    const edit = async (recordingId: number) => {
      wanted = recordingId;
      try {
        const recording = await recorderService.getRecording(sessionTokenOf(getState), recordingId);
        // Ignores the loaded recording if the user has begun to edit another one in the meantime.
        if (wanted === recordingId) setEditing({ recording, initial: editFormOf(recording) });
      } catch (failure) {
        log.error('[RecorderDialogs/edit]', failure);
        showToast(recorderErrorMessage(failure) ?? 'recorder_cloud_error', 'error');
      }
    };
    // Closes only dialogs that show the deleted recording. If 5 is deleted while the viewer shows
    // 5 and the share dialog shows 6, only the viewer closes. The updater functions see the state
    // after the request, not the state from before it.
    const remove = async ({ id }: Recording) => {
      if (!(await dispatch(deleteRecordingAsync(id)))) return;
      const close = (shown: number | null) => (shown === id ? null : shown);
      setViewed(close);
      setShared(close);
    };
    return {
      onView: setViewed,
      onUseRecording: setUsed,
      onCopyLink: (recording) => void dispatch(copyRecordingLinkAsync(recording)),
      onOpenInBrowser: (address) => void dispatch(openRecorderInBrowserAsync(address)),
      onOpenShare: setShared,
      onSendToChat: (recording) => dispatch(openSendToChatPicker(sendSourceOf(recording))),
      onOpenSurface: (recordingId, surface) => void dispatch(openRecordingSurfaceAsync(recordingId, surface)),
      onEditDetails: (recordingId) => void edit(recordingId),
      onDownload: (recordingId) => void dispatch(downloadRecordingAsync(recordingId)),
      onDelete: remove,
      onRestore: (recordingId) => dispatch(restoreCloudRecordingAsync(recordingId)),
    };
  }, [dispatch, getState]);

  // Depends on the right to delete, not on the right to edit. A missing value counts as
  // permission.
  const canToggleDownload = editing?.recording.can_delete !== false;
  const save = async (form: EditForm) => {
    if (!editing) return;
    setSaving(true);
    const { recording, initial } = editing;
    const changes = editChanges(initial, form, canToggleDownload);
    // The description from before the edit is passed too, so that text which somebody else has
    // added since then can be told apart from the user's own changes.
    const saved = await dispatch(updateRecordingAsync(recording.id, changes, initial.description));
    // Runs before the result is checked, so that after a failure the dialog stays open with the
    // user's text and can be saved again.
    setSaving(false);
    if (!saved) return;
    showToast('recorder_details_saved', 'success');
    // Closes the dialog only if it still shows the saved recording. The user may already be editing another one.
    setEditing((now) => (now === editing ? null : now));
  };
  // The chooser closes at once and doesn't wait until the website has opened.
  const use = (kind: string) => {
    if (used) void dispatch(openRecordingSurfaceAsync(used.id, kind));
    setUsed(null);
  };
  const dialogs = (
    <>
      <RecorderViewer
        recordingId={viewed}
        actions={actions}
        annotateFor={annotateFor}
        trimFor={trimFor}
        onClose={() => setViewed(null)}
      />
      <RecorderShare recordingId={shared} onClose={() => setShared(null)} />
      <RecorderEditDialog
        isOpen={editing !== null}
        initial={editing?.initial ?? null}
        canToggleDownload={canToggleDownload}
        downloadsEnabledByTenant={downloadsEnabledByTenant}
        saving={isSaving}
        onSave={(form) => void save(form)}
        onClose={() => setEditing(null)}
      />
      <RecorderHandoffChooser
        isOpen={used !== null}
        title={lastUsed?.title ?? ''}
        handoffs={handoffs}
        onPick={use}
        onClose={() => setUsed(null)}
      />
    </>
  );
  return { actions, dialogs };
}
