/*
 * Keeps the state of one recording, from the creation of its note until it is finished or has
 * failed. The host's reports and the page's own actions both move the phase, and the note's status
 * follows when recording stops or saving fails. Each transcribed line can go two ways: into the
 * stored transcript, which takes only complete sentences, and into a short live list that also
 * shows unfinished ones. Without a note, the host's reports and phase changes are ignored.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { CaptureState as HostCaptureState } from '../../../common/zozuri/zozuriRecords';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadDraft } from './aiNotepadState';
import {
  captureProblemKinds,
  initialRecording,
  type LiveTranscriptLine,
  maxRecordingSegments,
  type RecordedSegment,
  type RecordingGap,
  type RecordingPhase,
  type TranscriptionEngine,
} from './captureState';
import { listBeforeAction } from './listBeforeAction';
import { patchMeeting } from './mergeMeetingRecord';
import { timed } from './timed';

export { captureProblemKinds, maxRecordingSegments } from './captureState';

const MAX_LIVE_LINES = 200;

const isActive = (phase: RecordingPhase) => phase === 'recording' || phase === 'paused';
/**
 * Also true while stopping, so that the last sentences are still stored when they arrive after the
 * recording has ended.
 */
const takesWords = ({ recording: { noteId, phase } }: NotepadDraft) =>
  noteId !== null && phase !== 'idle' && phase !== 'failed';

/** Adds a segment to the transcript. A very long recording keeps only its last segments. */
function insertSegment({ recording }: NotepadDraft, added: RecordedSegment | RecordingGap, at?: number): void {
  // Without a position, the segment goes to the end. `toSpliced` returns a new list, which then
  // replaces the old one.
  const segments = listBeforeAction(recording.segments).toSpliced(at ?? recording.segments.length, 0, added);
  recording.segments = segments.slice(-maxRecordingSegments);
}

/** Adds a complete sentence to the transcript. A sentence that may still change is kept separately. */
function addTranscriptLine(state: NotepadDraft, line: LiveTranscriptLine): void {
  const { recording } = state;
  // Everything that isn't from the system counts as the microphone.
  const source = line.source === 'system' ? 'system' : 'mic';
  const text = line.text.trim();
  // Each source has its own unfinished sentence. A complete or blank line clears it, so this must
  // happen before the return below.
  recording.interim[source] = line.isFinal ? null : text || null;
  if (!line.isFinal || !text) return;
  insertSegment(state, {
    id: line.id,
    source,
    text,
    atMs: typeof line.atMs === 'number' ? line.atMs : null,
    ...(line.speaker && { speaker: line.speaker }),
  });
}

/** Shows a transcribed line. If the sentence in the last line was still unfinished, replaces that line. */
function showLine({ zozuri }: NotepadDraft, line: LiveTranscriptLine): void {
  const lines = zozuri.liveTranscript;
  const last = lines.at(-1);
  const isLastInterim = last !== undefined && !last.isFinal;
  if (!line.text.trim()) {
    // A blank line withdraws the unfinished sentence, but only if it came from the same source.
    if (isLastInterim && last.source === line.source) lines.pop();
    return;
  }
  if (isLastInterim) lines[lines.length - 1] = line;
  else lines.push(line);
  // Trims only after a complete line. With 200 complete lines, an unfinished one makes 201, and
  // when its final text replaces it, the oldest line is dropped.
  if (line.isFinal && lines.length > MAX_LIVE_LINES) lines.splice(0, lines.length - MAX_LIVE_LINES);
}

export const recordingReducers = {
  recordingNoteCreated(
    state: NotepadDraft,
    {
      payload: { noteId, startedAt, title, titleIsStandIn = false, endsAt = null },
    }: PayloadAction<{
      noteId: Id;
      startedAt: number;
      title: string | null;
      titleIsStandIn?: boolean;
      endsAt?: string | null;
    }>,
  ) {
    // Any engine other than "cloud", or none, counts as on the device.
    const engine = state.zozuri.transcriptionEngine?.engine === 'cloud' ? 'cloud' : 'on_device';
    // Starts from the initial state, so that nothing of an earlier recording remains.
    state.recording = {
      ...initialRecording(),
      phase: 'recording',
      noteId,
      startedAt,
      title,
      titleIsStandIn,
      endsAt,
      engine,
    };
  },
  /** Copies the state of the host, which does the actual recording. */
  recordingStateMirrored(state: NotepadDraft, { payload: host }: PayloadAction<HostCaptureState>) {
    const { recording } = state;
    if (recording.noteId === null) return;
    // Must be read before the phase changes below, because the note's status depends on the step
    // from active to stopping.
    const wasActive = isActive(recording.phase);
    // Finishing takes precedence over paused. When the host no longer records, only an active
    // phase becomes "stopping", so "failed" stays.
    if (host.recording) recording.phase = host.finishing ? 'stopping' : host.paused ? 'paused' : 'recording';
    else if (wasActive) recording.phase = 'stopping';
    if (wasActive && recording.phase === 'stopping') {
      const status = state.meetings.byId.get(recording.noteId)?.status;
      // Only a note that is still "capturing" becomes "saving", so another status isn't
      // overwritten.
      if (status === 'capturing') patchMeeting(state, recording.noteId, { status: 'saving' });
    }
    if (typeof host.startedAt === 'number') recording.startedAt = host.startedAt;
    recording.pausedAt = host.pausedAt ?? null;
    recording.pausedMs = Number.isFinite(host.pausedMs) ? host.pausedMs : 0;
    recording.question = host.recording ? (host.question ?? null) : null;
    if (host.secondCall) recording.secondCall = { app: host.secondCall.app, title: null };
    // Removes the warning about a second call that the host no longer reports. A warning without an app's name comes
    // from the calendar, so it stays.
    else if (recording.secondCall?.app) recording.secondCall = null;
    recording.silent = { mic: host.silent?.mic === true, system: host.silent?.system === true };
    // Filtering the known kinds gives a fixed order without duplicates, and leaves out kinds that
    // the page doesn't know.
    recording.problems = host.recording ? captureProblemKinds.filter((kind) => host.problems?.includes(kind)) : [];
  },
  recordingPhaseSet: timed<RecordingPhase>(({ recording }, phase, now) => {
    if (recording.noteId === null) return;
    // Only a running recording sets the time, so a second "paused" doesn't shorten the pause.
    if (phase === 'paused' && recording.phase === 'recording') recording.pausedAt = now;
    if (phase === 'recording' && recording.pausedAt !== null) {
      // A pause from 5000 to 8000 adds 3000. If the clock was set back meanwhile, it adds 0.
      // Clearing `pausedAt` afterwards keeps the same pause from being added twice.
      recording.pausedMs += Math.max(0, now - recording.pausedAt);
      recording.pausedAt = null;
    }
    if (phase === 'stopping') recording.question = null;
    recording.phase = phase;
  }),
  recordingQuestionCleared({ recording }: NotepadDraft) {
    recording.question = null;
  },
  recordingSecondCallWarned(
    { recording }: NotepadDraft,
    { payload: { app = null, title = null } }: PayloadAction<{ app?: string | null; title?: string | null }>,
  ) {
    if (recording.noteId !== null) recording.secondCall = { app, title };
  },
  recordingSecondCallDismissed({ recording }: NotepadDraft) {
    recording.secondCall = null;
  },
  recordingEngineChanged({ recording }: NotepadDraft, { payload }: PayloadAction<TranscriptionEngine>) {
    recording.engine = payload;
  },
  recordingTicked(state: NotepadDraft, { payload: { durationSec } }: PayloadAction<{ durationSec: number }>) {
    const { noteId } = state.recording;
    if (noteId !== null) patchMeeting(state, noteId, { duration_sec: durationSec });
  },
  recordingSaveFailed(
    state: NotepadDraft,
    { payload: { pending } }: PayloadAction<{ pending: Record<string, unknown> }>,
  ) {
    const { recording } = state;
    if (recording.noteId === null) return;
    // `noteId` and the segments stay, and `pending` is kept with them. The note can be deleted
    // from now on.
    Object.assign(recording, { phase: 'failed', question: null, pending });
    patchMeeting(state, recording.noteId, { status: 'failed', can_delete: true });
  },
  recordingFinished(state: NotepadDraft) {
    // The ID must be read before the reset below, which replaces the recording.
    const { noteId } = state.recording;
    if (noteId !== null) delete state.noteEditorByMeeting[String(noteId)];
    state.recording = initialRecording();
    state.zozuri.panelOpen = false;
  },
  zozuriTranscriptReceived(state: NotepadDraft, { payload: line }: PayloadAction<LiveTranscriptLine>) {
    // A line with an error is shown, but isn't stored as speech.
    if (takesWords(state) && !line.isError) addTranscriptLine(state, line);
    showLine(state, line);
  },
  /** Adds the part of the transcript that was received before the page was reloaded during the recording. */
  recordingLinesRestored(
    { recording }: NotepadDraft,
    { payload }: PayloadAction<ReadonlyArray<RecordedSegment | RecordingGap>>,
  ) {
    // The restored lines are older, so they go first. If both parts exceed the limit, the oldest
    // are dropped.
    recording.segments = [...payload, ...listBeforeAction(recording.segments)].slice(-maxRecordingSegments);
  },
  recordingGapReceived(state: NotepadDraft, { payload: gap }: PayloadAction<RecordingGap>) {
    if (!takesWords(state)) return;
    const { atMs } = gap;
    // Finds the last segment that isn't later than the gap. A segment without a time counts as
    // earlier, and a gap without a time goes to the end.
    const before = listBeforeAction(state.recording.segments).findLastIndex(
      (segment) => atMs === null || segment.atMs === null || segment.atMs <= atMs,
    );
    // With segments at 1000 and 20,000, a gap at 10,000 finds index 0 and is inserted at 1. If
    // nothing is earlier, -1 becomes 0, the beginning.
    insertSegment(state, gap, before + 1);
  },
};
