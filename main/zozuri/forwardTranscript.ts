import { steadyTime } from '../../common/steadyTime';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { TranscriptEvent } from '../../common/zozuri/zozuriRecords';
import { hostLog } from '../hostLog';
import { type AgentManager, pushToMainWindow, zozuriState } from './zozuriState';

/** Where in the capture something was said. Nobody knows it of what comes after the stop without a time of its own. */
function placeOf(event: TranscriptEvent, manager: AgentManager): { atMs?: number } {
  const { active, startedAt } = manager.getCaptureState();
  const time = (event.gap ? event.startAt : event.endedAt) ?? (active ? steadyTime() : Number.NaN);
  return startedAt === null || !Number.isFinite(time) ? {} : { atMs: Math.round(Math.max(time - startedAt, 0)) };
}

/** Gives what was heard to whoever keeps the meeting, and to the page that shows it. */
export function forwardTranscript(event: TranscriptEvent, manager: AgentManager): void {
  try {
    // A line of an earlier meeting would stand in the note of the next.
    if (!manager.handleTranscript(event)) return;
  } catch (error) {
    hostLog.error('[zozuri] handleTranscript threw', error);
  }
  // The last words of somebody who has signed out are nothing for the next person's page.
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
