import type { Id } from '../../server/endpoints/pathParts';

/**
 * Server IDs, keyed by local ID. They are kept until the page closes, because other code may still use the local ID.
 */
const serverIds = new Map<string, Id>();
/** The first ID that this page used for a note. Keyed by server ID. */
const firstIds = new Map<string, Id>();

/**
 * Returns the current ID of a note. The ID can change twice, because the note of a recording may get another local ID
 * before its server ID.
 */
export function resolveServerMeetingId(id: Id): Id {
  const next = serverIds.get(String(id));
  return next === undefined ? id : resolveServerMeetingId(next);
}

/** Returns the same ID before and after the note has received its server ID. */
export const stableMeetingId = (id: Id): Id => firstIds.get(String(id)) ?? id;

export function rememberServerId(localId: Id, serverId: Id): void {
  serverIds.set(String(localId), serverId);
  firstIds.set(String(serverId), stableMeetingId(localId));
}
