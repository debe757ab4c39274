import { monotonicTime } from '../../common/monotonicTime';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { TranscriptEvent } from '../../common/zozuri/zozuriRecords';
import { hostLog } from '../hostLog';
import { type AgentManager, pushToMainWindow, zozuriState } from './zozuriState';

/**
 * Returns the time at which the words were spoken, in milliseconds since the start of the capture. Empty when the time
 * is unknown.
 */
function placeOf(event: TranscriptEvent, manager: AgentManager): { atMs?: number } {
  const { active, startedAt } = manager.getCaptureState();
  const time = (event.gap ? event.startAt : event.endedAt) ?? (active ? monotonicTime() : Number.NaN);
  return startedAt === null || !Number.isFinite(time) ? {} : { atMs: Math.round(Math.max(time - startedAt, 0)) };
}

/** Adds a transcribed text to the meeting, and sends it to the page that shows it. */
export function forwardTranscript(event: TranscriptEvent, manager: AgentManager): void {
  try {
    // `handleTranscript` returns false when the words belong to an earlier meeting. They must not appear in the current
    // meeting's note.
    if (!manager.handleTranscript(event)) return;
  } catch (error) {
    hostLog.error('[zozuri] handleTranscript threw', error);
  }
  // After a sign-out, the last words of a meeting must not reach the next user's page.
  if (zozuriState.running?.manager !== manager) return;
  const heard = { ...event, ...placeOf(event, manager) };
  if (event.gap) {
    pushToMainWindow(channels.transcript, heard);
    return;
  }
  const { source, isFinal, text, isError } = event;
  hostLog.debug(
    `[zozuri] transcript chunk — source=${source} isFinal=${isFinal} len=${text.length}${isError ? ' (error)' : ''}`,
  );
  if (isFinal && !isError && text.trim()) zozuriState.capture?.speech(source);
  pushToMainWindow(channels.transcript, heard);
}
