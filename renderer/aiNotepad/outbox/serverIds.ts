import type { Id } from '../../server/endpoints/pathParts';

/** Lives as long as the page: whoever still knows a note by its first id finds it. */
const serverIds = new Map<string, Id>();
/** How this page knew each of these notes first. */
const firstIds = new Map<string, Id>();

/** The note of a recording may become one of this device before the server has it. */
export function resolveServerMeetingId(id: Id): Id {
  const next = serverIds.get(String(id));
  return next === undefined ? id : resolveServerMeetingId(next);
}

/** Stays the same when the note gets another id. */
export const firstMeetingId = (id: Id): Id => firstIds.get(String(id)) ?? id;

export function rememberServerId(localId: Id, serverId: Id): void {
  serverIds.set(String(localId), serverId);
  firstIds.set(String(serverId), firstMeetingId(localId));
}
