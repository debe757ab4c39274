/*
 * Turns the server's chat settings into channel config: a flag counts only when it is exactly
 * true, and a limit that isn't positive and finite is left out.
 */
import type { ChatConfigPayload } from '../server/apiSchemas/chatConfig';

export function channelsConfigFromServer(config: ChatConfigPayload) {
  const limit = Number(config.group_member_limit);
  return {
    canCreateChannels: config.can_create_channels === true,
    canCreateSyncedChannels: config.can_create_synced_channels === true,
    ...(Number.isFinite(limit) && limit > 0 && { groupMemberLimit: limit }),
    memberImportAvailable: config.member_import_available === true,
    memberCopyAvailable: config.member_copy_available === true,
  };
}
