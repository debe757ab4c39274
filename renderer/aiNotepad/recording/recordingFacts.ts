import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { RecordingState } from '../state/captureState';

/** Milliseconds that have been recorded, without pauses. */
export function recordingElapsedMs(
  { startedAt, pausedAt, pausedMs }: Pick<RecordingState, 'startedAt' | 'pausedAt' | 'pausedMs'>,
  now: number = Date.now(),
): number {
  return startedAt === null ? 0 : Math.max(0, (pausedAt ?? now) - startedAt - pausedMs);
}

/** Milliseconds since the start of the recording. Earlier pauses count, but a pause that is still going on doesn't. */
export const recordingLengthMs = ({ startedAt, pausedAt }: Pick<RecordingState, 'startedAt' | 'pausedAt'>): number =>
  startedAt === null ? 0 : Math.max(0, (pausedAt ?? Date.now()) - startedAt);

/**
 * Returns the title from the calendar, or else the title of the note. Undefined when the note only has a temporary
 * title, such as "Zoom call".
 */
export function pickRecordingTitle({
  contextTitle,
  rowTitle,
  title,
  titleIsStandIn,
}: {
  contextTitle?: string | null;
  rowTitle?: string | null;
  title?: string | null;
  titleIsStandIn?: boolean;
}): string | undefined {
  if (contextTitle?.trim()) return contextTitle;
  const given = title?.trim() ?? '';
  const shown = rowTitle?.trim() || given;
  return !shown || (titleIsStandIn && shown === given) ? undefined : shown;
}

/** Returns the entry that the list of notes shows for a meeting while it is being recorded. */
export function recordingMeetingPlaceholder({
  id,
  title,
  startedAt,
  html = '',
  lengthMs = Date.now() - startedAt,
  notebookId = null,
}: {
  id: Id;
  title?: string | null;
  startedAt: number;
  html?: string;
  lengthMs?: number;
  notebookId?: Id | null;
}): NotepadMeeting {
  const start = new Date(startedAt).toISOString();
  return {
    id,
    source: 'system_audio',
    status: 'capturing',
    has_ai_lifecycle: true,
    can_edit: true,
    can_delete: false,
    ...(title ? { title } : {}),
    notes_html: html,
    notebook_id: Number(notebookId) || null,
    duration_sec: Math.max(0, Math.round(lengthMs / 1000)),
    created_at: start,
    occurred_at: start,
    started_at: start,
    updated_at: new Date(startedAt + lengthMs).toISOString(),
  };
}
