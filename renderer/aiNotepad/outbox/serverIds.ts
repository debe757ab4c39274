import type { Id } from '../../server/endpoints/pathParts';

/** Lives as long as the page: whoever still knows a note by its first id finds it. */
const serverIds = new Map<string, Id>();

export const resolveServerMeetingId = (id: Id): Id => serverIds.get(String(id)) ?? id;

export function rememberServerId(localId: Id, serverId: Id): void {
  serverIds.set(String(localId), serverId);
}
