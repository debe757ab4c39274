import { atSessionEnd } from '../foundation/session/sessionLife';
import type { Id } from '../server/endpoints/pathParts';

/** IDs of notes whose changes arrive as push events. Other notes have to be reloaded. */
const live = new Set<string>();
atSessionEnd(() => live.clear());

export function markMeetingChannel(meetingId: Id, isLive: boolean): void {
  if (isLive) live.add(String(meetingId));
  else live.delete(String(meetingId));
}

export const isMeetingChannelLive = (meetingId: Id): boolean => live.has(String(meetingId));
