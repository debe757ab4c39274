import { createSelector } from '@reduxjs/toolkit';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import type { RootState } from '../../foundation/store/store';
import { type MaybeId, notepadOf } from './readers';

export const selectNotepadConfig = (state: RootState) => notepadOf(state).config;
export const selectFeatureEnabled = (state: RootState) => notepadOf(state).featureEnabled;
export const selectConfigReceived = (state: RootState) => notepadOf(state).configReceived;
export const selectNotepadPreferences = (state: RootState) => notepadOf(state).preferences;
export const selectConsentGranted = (state: RootState) => notepadOf(state).consentGranted;
export const selectNoteTemplates = (state: RootState) => notepadOf(state).noteTemplates;

export const selectCaptureState = (state: RootState) => notepadOf(state).capture.state;
export const selectUploadPhase = (state: RootState) => notepadOf(state).capture.upload.phase;
export const selectUploadReason = (state: RootState) => notepadOf(state).capture.upload.reason;
export const selectUploadSourceType = (state: RootState) => notepadOf(state).capture.upload.sourceType;
export const selectQuickNotePhase = (state: RootState) => notepadOf(state).capture.quickNote.phase;
export const selectQuickNoteReason = (state: RootState) => notepadOf(state).capture.quickNote.reason;
export const selectPastePhase = (state: RootState) => notepadOf(state).capture.paste.phase;
export const selectPasteReason = (state: RootState) => notepadOf(state).capture.paste.reason;

export const selectZozuriModel = (state: RootState) => notepadOf(state).zozuri.model;
/**
 * True while a meeting is being recorded, but not while the recording is being saved. Saving can take minutes or fail,
 * and must not block the next recording.
 */
export const selectZozuriPanelOpen = (state: RootState): boolean =>
  notepadOf(state).zozuri.panelOpen && !['stopping', 'failed'].includes(notepadOf(state).recording.phase);
export const selectRecording = (state: RootState) => notepadOf(state).recording;
export const selectDictationOpen = (state: RootState) => notepadOf(state).dictation.open;
export const selectDictationAutoStart = (state: RootState) => notepadOf(state).dictation.autoStart;

export const selectCaptureEnabled = (state: RootState): boolean => {
  const config = selectNotepadConfig(state);
  return config !== null && config.capture_enabled !== false;
};

/**
 * True when a note is marked as failed because this device couldn't upload its recording or document. False when the
 * server names another reason.
 */
export const selectHasUploadFailed = (state: RootState, id: MaybeId): boolean => {
  const meeting = notepadOf(state).meetings.byId.get(id);
  const isUnexplained = meeting?.status === 'failed' && !meeting.failure_reason && !meeting.error_message;
  return isUnexplained && notepadOf(state).lackingFile.includes(String(id));
};

/**
 * True while the note's file is being uploaded. If that takes long, the server reports the note as stuck, although it
 * isn't.
 */
export const selectIsFileUploading = (state: RootState, id: MaybeId): boolean => {
  const { phase, meetingId } = notepadOf(state).capture.upload;
  return phase === 'uploading' && String(meetingId) === String(id);
};

const nothingSent = Object.freeze({ loaded: 0, total: 0 });

/** Uploaded and total size in bytes. */
export const selectUploadProgress = createSelector(
  [(state: RootState) => notepadOf(state).capture.upload],
  ({ phase, loaded, total }) => (phase === 'idle' ? nothingSent : { loaded, total }),
);

/** True when the company requires consent before recording, and the user hasn't given it yet. */
export const selectConsentNoticeOwed = (state: RootState): boolean =>
  selectNotepadPreferences(state)?.consent_notice_required === true && !selectConsentGranted(state);

export const selectConsentNoticeRequired = (state: RootState): boolean =>
  selectNotepadConfig(state)?.consent_notice_required === true ||
  selectNotepadPreferences(state)?.consent_notice_required === true;

export const selectConsentNoticeText = (state: RootState): string | null => {
  const text =
    selectNotepadPreferences(state)?.policy?.consent_notice_text ?? selectNotepadConfig(state)?.consent_notice_text;
  return text?.trim() || null;
};

/** True when the app watches for calls. Until the user's preferences have been loaded, watching counts as allowed. */
export const selectMeetingDetectionActive = (state: RootState): boolean => {
  const preferences = selectNotepadPreferences(state);
  if (selectFeatureEnabled(state) !== true || selectNotepadConfig(state)?.capture_enabled === false) return false;
  return !preferences || (preferences.meeting_detection_enabled === true && !selectConsentNoticeOwed(state));
};

/** Returns the key of the translated text that says why meetings can't be recorded. Null when they can. */
export function selectRecordBlockReason(state: RootState, onDesktop: boolean) {
  if (!onDesktop) return 'ai_notepad_dictation_desktop_only';
  if (!selectCaptureEnabled(state)) return 'ai_notepad_prefs_capture_disabled_admin';
  if (selectMeetingDetectionActive(state) || selectConsentNoticeOwed(state)) return null;
  return 'ai_notepad_record_meeting_needs_detection';
}

/**
 * True when the capture bar shows a button to record the current call. The button appears once the user has closed the
 * notification about the call, or a recording of it has ended.
 */
export const selectShowCaptureMeeting = (state: RootState): boolean =>
  !selectZozuriPanelOpen(state) && notepadOf(state).zozuri.toastResolved && selectMeetingDetectionActive(state);

export const selectCanPromptMeeting = (state: RootState): boolean =>
  isDesktopBuild &&
  selectMeetingDetectionActive(state) &&
  !selectZozuriPanelOpen(state) &&
  !notepadOf(state).zozuri.captureActive;

export const selectIsCapturingEvent = (state: RootState, calendarEventId: string | null | undefined): boolean => {
  const { captureContext, zozuri } = notepadOf(state);
  return (
    Boolean(calendarEventId) &&
    captureContext?.calendarEventId === calendarEventId &&
    (zozuri.captureActive || zozuri.panelOpen)
  );
};

/** Decides whether the app's main navigation shows that a recording is running. */
export const selectNotepadRailActivity = (state: RootState): 'recording' | 'idle' =>
  notepadOf(state).zozuri.captureActive ? 'recording' : 'idle';

export const selectIsRecordingNote = (state: RootState, meetingId: MaybeId): boolean => {
  const { noteId } = selectRecording(state);
  return meetingId != null && noteId !== null && String(noteId) === String(meetingId);
};
