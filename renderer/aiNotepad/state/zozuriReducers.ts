import type { PayloadAction } from '@reduxjs/toolkit';
import { clamp } from '../../../common/clamp';
import type { TranscriptionSettings } from '../records/settingsRecords';
import type { NotepadDraft } from './aiNotepadState';
import type { TranscriptionModel } from './captureState';

/**
 * Percent. When the host's confidence that a call is running falls below this, the call counts as over. The app can
 * then show a prompt for the next call.
 */
const CALL_CONFIDENCE = 60;

export const zozuriReducers = {
  zozuriCallSignalUpdated(
    { zozuri }: NotepadDraft,
    {
      payload: { state: callState, confidence, matchedApp },
    }: PayloadAction<{ state: string; confidence: number; matchedApp: string | null }>,
  ) {
    Object.assign(zozuri, { callState, confidence, matchedApp: matchedApp ?? '' });
    if (confidence < CALL_CONFIDENCE) zozuri.toastResolved = false;
  },
  zozuriHealthUpdated({ zozuri }: NotepadDraft, { payload: { status } }: PayloadAction<{ status: string }>) {
    zozuri.health = status;
  },
  zozuriToastDismissed({ zozuri }: NotepadDraft) {
    zozuri.toastResolved = true;
  },
  zozuriCaptureStarted({ zozuri }: NotepadDraft) {
    Object.assign(zozuri, { captureActive: true, liveTranscript: [], panelOpen: true });
    if (zozuri.callState !== 'inactive') zozuri.toastResolved = true;
  },
  zozuriCaptureStopped({ zozuri }: NotepadDraft) {
    zozuri.captureActive = false;
    // The next call may have begun during the recording, when no toast could offer to record it.
    if (zozuri.confidence >= CALL_CONFIDENCE) zozuri.toastResolved = true;
  },
  transcriptionEngineLoaded({ zozuri }: NotepadDraft, { payload }: PayloadAction<TranscriptionSettings | null>) {
    zozuri.transcriptionEngine = payload;
  },
  zozuriModelStatusChanged(
    { zozuri: { model } }: NotepadDraft,
    {
      payload: { state, version = model.version, error, retryable },
    }: PayloadAction<Pick<TranscriptionModel, 'state'> & { version?: string; error?: string; retryable?: boolean }>,
  ) {
    const isFailed = state === 'error';
    Object.assign(model, {
      state,
      version,
      error: isFailed ? error || 'unknown error' : '',
      retryable: isFailed && retryable !== false,
    });
    if (state !== 'downloading') model.percent = state === 'ready' ? 100 : 0;
  },
  zozuriModelProgress(
    { zozuri: { model } }: NotepadDraft,
    { payload: { percent } }: PayloadAction<{ percent: number }>,
  ) {
    if (Number.isFinite(percent)) model.percent = clamp(Math.round(percent), 0, 100);
    // The download may have begun before the page was loaded or the user has signed in.
    if (model.state === 'unknown') model.state = 'downloading';
  },
};
