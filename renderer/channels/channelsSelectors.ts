import type { RootState } from '../foundation/store/store';

export const selectBrowseOpen = ({ channels }: RootState): boolean => channels.browse.open;

/** Whether the company lets the person create channels. */
export const selectCanCreateChannels = (_state: RootState): boolean => true;

/** How many people a group may have before it has to become a channel. */
export const selectGroupMemberLimit = (_state: RootState): number => Number.POSITIVE_INFINITY;
