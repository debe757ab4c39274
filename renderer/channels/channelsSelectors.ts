import type { RootState } from '../foundation/store/store';
import type { BrowseState } from './channelsSlice';

export const selectCanCreateChannels = ({ channels }: RootState): boolean => channels.config.canCreateChannels;
export const selectCanCreateSyncedChannels = ({ channels }: RootState) => channels.config.canCreateSyncedChannels;
/** The largest number of people in a group. A conversation with more people must be a channel. */
export const selectGroupMemberLimit = ({ channels }: RootState): number => channels.config.groupMemberLimit;
export const selectMemberImportAvailable = ({ channels }: RootState): boolean => channels.config.memberImportAvailable;
export const selectMemberCopyAvailable = ({ channels }: RootState): boolean => channels.config.memberCopyAvailable;

export const selectRoomList = ({ channels }: RootState) => channels.roomList;
export const selectRoomListFirstPageError = ({ channels }: RootState): string | null =>
  channels.roomList.firstPageError;

/** Returns "read" once the first page of the room list has loaded, and "reading" whenever it is being loaded. */
export function selectRoomListFirstPageState({ channels }: RootState): 'reading' | 'read' | 'unread' {
  if (channels.roomList.firstPageReads > 0) return 'reading';
  return channels.roomList.firstPageRead ? 'read' : 'unread';
}

export const selectBrowse = ({ channels }: RootState): BrowseState => channels.browse;
export const selectBrowseOpen = ({ channels }: RootState): boolean => channels.browse.open;
export const selectChannelCreate = ({ channels }: RootState) => channels.create;
export const selectChannelConfirm = ({ channels }: RootState) => channels.confirm;
export const selectChannelConvert = ({ channels }: RootState) => channels.convert;
export const selectLinkJoin = ({ channels }: RootState) => channels.linkJoin;
export const selectAckRefusal = ({ channels }: RootState): string | null => channels.ackRefusal;

type ShownPage = Pick<BrowseState, 'rows' | 'page' | 'perPage' | 'filter'> & {
  counts: Partial<BrowseState['counts']>;
};

/** Returns which channels the current page shows, for example 31 to 60 of 95. */
export function browseRange({ rows, page, perPage, filter, counts }: ShownPage) {
  if (rows.length === 0) return null;
  const first = (page - 1) * perPage + 1;
  const last = first + rows.length - 1;
  return { first, last, total: Math.max(counts[filter] ?? 0, last) };
}

/** True when a group with this number of members is full. */
export const reachesLimit = (count: number | null | undefined, limit: number): boolean =>
  typeof count === 'number' && count >= limit;
