import type { SubmittedMeeting } from '../../../../common/zozuri/zozuriRecords';
import type { RootState } from '../../../foundation/store/store';
import { pickRecordingTitle } from '../../recording/recordingFacts';
import type { SavedRecording } from '../../recording/savedRecordings';
import type { PendingMeeting } from '../../records/PendingMeeting';
import { selectNotepadConfig } from '../../selectors/captureSelectors';
import { selectMeetingById } from '../../selectors/meetingSelectors';
import { newIdempotencyKey } from '../../service/newIdempotencyKey';
import type { NewMeeting } from '../../service/operations/meetings';
import { templateIdForEvent } from '../prompts/pickTemplateShapeForEvent';

/** Returns the data of a finished recording, which this device stores until the server has saved the meeting. */
export function pendingMeeting({
  transcript,
  segments,
  durationSec,
  templateId,
  notes,
}: SubmittedMeeting): PendingMeeting {
  const duration = Math.round(durationSec ?? 0);
  return {
    transcript: (transcript ?? '').trim(),
    segments: segments ?? [],
    ...(duration > 0 && Number.isFinite(duration) && { durationSec: duration }),
    ...(templateId && { templateId }),
    ...(notes?.trim() && { notes: notes.trim() }),
  };
}

/**
 * Returns the title of the recording's calendar event, or else of its note. If there is none or only a temporary one,
 * the server chooses a title.
 */
export function recordingTitle(
  state: RootState,
  { noteId, title, titleIsStandIn }: SavedRecording,
): string | undefined {
  const rowTitle = selectMeetingById(state, noteId)?.title;
  return pickRecordingTitle({ contextTitle: titleIsStandIn ? null : title, rowTitle, title, titleIsStandIn });
}

/**
 * Returns the ID of a template on the server. The host's own templates have names instead, which the server doesn't
 * know.
 */
function templateNumber(state: RootState, given: string | undefined, eventId: string | null): number | undefined {
  if (given && /^\d+$/.test(given)) return Number(given);
  return templateIdForEvent(state.aiNotepad, eventId) ?? undefined;
}

export function meetingRequest(
  state: RootState,
  recording: SavedRecording,
  { transcript, segments, durationSec, templateId }: PendingMeeting,
  note: string,
): NewMeeting {
  const { notebookId, calendarEventId, calendarProvider } = recording;
  // Servers that don't send `capture_enabled` accept a transcript only as pasted text.
  const isCapture = typeof selectNotepadConfig(state)?.capture_enabled === 'boolean';
  const title = recordingTitle(state, recording);
  const template = templateNumber(state, templateId, calendarEventId);
  return {
    idempotencyKey: newIdempotencyKey(),
    source: isCapture ? 'system_audio' : 'paste',
    text: transcript,
    ...(note && { note }),
    ...(durationSec !== undefined && { durationSec }),
    ...(title && { title }),
    ...(template !== undefined && { templateId: template }),
    ...(isCapture && segments.length > 0 && { segments }),
    ...(notebookId !== null && { notebookId }),
    ...(calendarEventId && { calendarEventId, ...(calendarProvider && { calendarProvider }) }),
  };
}

/**
 * Returns a request for a separate note: without the calendar event, which already has a note on the server, and with a
 * new idempotency key.
 */
export function withoutEvent({ calendarEventId, calendarProvider, ...request }: NewMeeting): NewMeeting {
  return { ...request, idempotencyKey: `${request.idempotencyKey}-apart` };
}
