import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { isMissing } from '../../server/isMissingOrForbidden';
import {
  fileFollows,
  fileLacked,
  meetingPushed,
  meetingUpserted,
  uploadCancelled,
  uploadCompleted,
  uploadFailed,
  uploadProgressUpdated,
  uploadRejected,
  uploadStarted,
} from '../aiNotepadSlice';
import { analyticsMeetingId } from '../analyticsMeetingId';
import { renameMeetingAsync } from '../list/changeMeeting';
import { moveMeetingToNotebookAsync } from '../notebooks/moveMeetingToNotebookAsync';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { selectMeetingById, selectNotepadConfig } from '../notepadSelectors';
import { removeNotes } from '../notesCache/removeNotes';
import type { NotepadMeeting } from '../records/meetingRecords';
import { sameId } from '../records/sameId';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { sendOnce } from '../service/sendOnce';
import type { CaptureSourceType } from '../state/captureState';
import { createNoteOpener } from './createNoteOpener';
import { fileChecksum } from './fileChecksum';
import { acceptedCaptureTypes, DEFAULT_LIMIT_MB, fileMimeType } from './noteFileTypes';
import { putToStorage } from './putToStorage';
import { unsentFiles } from './unsentFiles';
import { uploadErrorText } from './uploadKinds';

const TAG = '[thunks.capture/upload]';
const MEGABYTE = 1024 * 1024;

/** An upload of a file. There can be several, but the user can cancel only the newest. */
interface Upload {
  /**
   * Identifies an upload by its file, title and notebook. A new upload with the name of the running one comes from a
   * double click, and is ignored.
   */
  name: string;
  file: File;
  isCancelled: boolean;
  abort?: () => void;
  meeting?: NotepadMeeting;
  /** True when the note was created by an earlier attempt. */
  isAgain?: boolean;
  /** True during the last request of the upload. If this request fails, `upload_failed` isn't sent to analytics. */
  isAtLastStep?: boolean;
}
let current: Upload | null = null;
/** The capture bar shows only the newest upload. An older one must not change the progress that it displays. */
const isShown = (upload: Upload): boolean => upload === current && !upload.isCancelled;
const running = new Set<Upload>();
atSessionEnd(() => {
  for (const upload of running) {
    upload.isCancelled = true;
    upload.abort?.();
  }
  running.clear();
  current = null;
});

const sizeBucket = (bytes: number) =>
  [10, 100, 500].reduceRight(
    (bucket, limit, at) => (bytes < limit * MEGABYTE ? (['<10MB', '10-100MB', '100-500MB'][at] as string) : bucket),
    '>500MB',
  );

function reasonOf(failure: unknown): { reason: string; code: string } {
  const { code, status } = failure instanceof AiNotepadApiError ? failure : { code: '', status: 0 };
  if (code === 'file_too_large' || status === 413) return { reason: 'too_large', code: '413' };
  if (code === 'unsupported_media_type' || status === 415) return { reason: 'format', code: '415' };
  return { reason: 'network', code: 'network' };
}

const trackFailure = (code: string) => trackAnalyticsEvent({ event: 'upload_failed', reason_code: code });

export interface UploadOptions {
  sourceType?: CaptureSourceType;
  title?: string;
  occurredAt?: string;
  notebookId?: Id | null;
}

/** Uploads the file and returns its note. Null when the upload was cancelled. */
const transfer =
  (upload: Upload, meetingId: Id, file: File, type: string): AppThunk<Promise<NotepadMeeting | null | undefined>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    const description = {
      filename: file.name,
      content_type: type,
      byte_size: file.size,
      checksum: await fileChecksum(file),
    };
    const ticket = await aiNotepadService.uploadAudioInit(sessionId, meetingId, description);
    if (upload.isCancelled) return null;
    if (ticket?.upload?.url) {
      const put = putToStorage(ticket.upload, file, (progress) => {
        if (isShown(upload)) dispatch(uploadProgressUpdated(progress));
      });
      upload.abort = put.abort;
      await put.done;
      if (upload.isCancelled) return null;
      const blobId = ticket.upload.signed_blob_id;
      upload.isAtLastStep = true;
      return aiNotepadService.uploadAudioComplete(sessionId, meetingId, blobId);
    }
    const typed = file.type === type ? file : new File([file], file.name, { type });
    upload.isAtLastStep = true;
    const meeting = await aiNotepadService.uploadAudioDirect(sessionId, meetingId, typed);
    if (isShown(upload)) dispatch(uploadProgressUpdated({ loaded: file.size, total: file.size }));
    return meeting;
  };

/**
 * Returns the note of an earlier, failed upload of this file, so that a retry doesn't create a second note. Undefined
 * when there is no such note.
 */
const waitingNote =
  (file: File): AppThunk<Promise<NotepadMeeting | undefined>> =>
  async (_dispatch, getState) => {
    const served = [...running].map(({ meeting }) => meeting?.id);
    const noteId = unsentFiles.notesOf(file).find((id) => !served.some((other) => sameId(other, id)));
    if (noteId === undefined) return undefined;
    const note =
      selectMeetingById(getState(), noteId) ??
      (await aiNotepadService.getMeeting(getState().auth.sessionId, noteId).catch((failure) => {
        if (isMissing(failure)) return undefined;
        throw failure;
      }));
    // Ignores a note that is finished or being processed, because the server already has its file.
    return note && !note.deleted_at && note.status !== 'completed' && !note.processing_stage ? note : undefined;
  };

/** When the user retries an upload, gives its note the title and notebook that the user has chosen now. */
const fileAsChosen =
  (note: NotepadMeeting, { title, notebookId }: UploadOptions): AppThunk =>
  (dispatch) => {
    dispatch(meetingPushed({ meeting: note, created: false }));
    if (title) void dispatch(renameMeetingAsync(note.id, title));
    if (notebookId !== undefined) void dispatch(moveMeetingToNotebookAsync(note.id, notebookId));
  };

const lackFile =
  (file: File, meetingId: Id): AppThunk =>
  (dispatch) => {
    unsentFiles.keep(file, meetingId, { isCutOff: true });
    dispatch(fileLacked({ meetingId }));
  };

/** Creates a note from a recording or a document. */
export const uploadAudioAsync =
  (file: File, options: UploadOptions = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sourceType = 'audio', title, occurredAt, notebookId } = options;
    const type = fileMimeType(file);
    const limitMb = selectNotepadConfig(getState())?.max_upload_size_mb ?? DEFAULT_LIMIT_MB;
    const refuse = (reason: 'format' | 'size') => {
      // The capture bar must keep showing the progress of an upload that is still running.
      if (current && isShown(current))
        showToast(`${file.name}: ${uploadErrorText(reason, limitMb, sourceType)}`, 'error');
      else dispatch(uploadRejected({ reason, sourceType }));
    };
    if (!acceptedCaptureTypes[sourceType].includes(type)) {
      refuse('format');
      return trackFailure('415');
    }
    if (file.size > limitMb * MEGABYTE) {
      log.info(`${TAG} rejected oversized file`, file.size, limitMb);
      refuse('size');
      return trackFailure('413');
    }
    const wanted = {
      source: 'upload',
      title: title || file.name,
      ...(occurredAt && { occurredAt }),
      ...(notebookId != null && { notebookId }),
    };
    // The name doesn't contain `occurredAt`, which defaults to the time when the dialog was opened, and so differs in
    // each attempt.
    const name = JSON.stringify([wanted.title, notebookId, file.size, file.lastModified]);
    // Ignores the second click of a double click.
    if (current?.name === name && !current.isCancelled) return;
    const upload: Upload = { name, file, isCancelled: false };
    current = upload;
    running.add(upload);
    const stillSignedIn = whileSignedIn(getState);
    const startedAt = Date.now();
    const show = dispatch(createNoteOpener());
    dispatch(uploadStarted({ fileName: file.name, fileSize: file.size, sourceType }));
    log.info(`${TAG} upload started`);
    trackAnalyticsEvent({ event: 'upload_started', format: type, bytes_bucket: sizeBucket(file.size) });
    try {
      const { sessionId } = getState().auth;
      const waiting = await dispatch(waitingNote(file));
      const created =
        waiting ??
        (await sendOnce(['upload', wanted, file.size, file.lastModified], (idempotencyKey) =>
          aiNotepadService.createMeeting(sessionId, { ...wanted, idempotencyKey }),
        ));
      if (created?.id == null) throw new Error('createMeeting returned no id');
      if (!stillSignedIn()) return;
      Object.assign(upload, { meeting: created, isAgain: waiting !== undefined });
      unsentFiles.keep(file, created.id);
      if (upload.isCancelled) {
        await dispatch(giveUp(upload));
        return;
      }
      dispatch(fileFollows({ meetingId: created.id }));
      if (waiting) dispatch(fileAsChosen(waiting, options));
      const meeting = await dispatch(transfer(upload, created.id, file, type));
      if (upload.isCancelled || !stillSignedIn()) return;
      unsentFiles.forget(created.id);
      if (meeting) dispatch(meetingUpserted(meeting));
      show(meeting ?? created);
      if (isShown(upload)) dispatch(uploadCompleted());
      if (notebookId != null) void dispatch(loadNotebooksAsync());
      const seconds = Math.round((Date.now() - startedAt) / 1000);
      trackAnalyticsEvent(
        { event: 'upload_completed', duration_s: seconds },
        { meeting_id: analyticsMeetingId(created.id) },
      );
    } catch (failure) {
      if (upload.isCancelled || !stillSignedIn()) return;
      log.error(TAG, failure);
      const { reason, code } = reasonOf(failure);
      if (upload.meeting) {
        dispatch(meetingUpserted(upload.meeting));
        dispatch(lackFile(upload.file, upload.meeting.id));
      }
      // The failure of an older upload is shown in its note, if there is one.
      if (isShown(upload) || !upload.meeting) dispatch(uploadFailed({ reason }));
      if (!upload.isAtLastStep) trackFailure(code);
    } finally {
      running.delete(upload);
      if (current === upload) current = null;
    }
  };

/** Deletes the note of a cancelled upload. A note from an earlier attempt stays, marked as interrupted. */
const giveUp =
  ({ file, meeting, isAgain }: Upload): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!meeting) return;
    const meetingId = meeting.id;
    if (isAgain) {
      dispatch(lackFile(file, meetingId));
      return;
    }
    unsentFiles.forget(meetingId);
    dispatch(removeNotes([meetingId]));
    try {
      await aiNotepadService.deleteMeeting(getState().auth.sessionId, meetingId);
    } catch (failure) {
      log.error(`${TAG} could not delete cancelled upload`, failure);
    }
  };

export const cancelUpload = (): AppThunk<Promise<void>> => async (dispatch) => {
  dispatch(uploadCancelled());
  const upload = current;
  if (!upload || upload.isCancelled) return;
  upload.isCancelled = true;
  upload.abort?.();
  log.info(`${TAG} upload cancelled by user`);
  await dispatch(giveUp(upload));
};
