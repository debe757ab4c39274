import type { AppThunk } from '../foundation/store/store';

type Id = string | number;

interface GroupToConvert {
  chatId: string;
  roomId: Id | null;
  name?: string;
  userIds?: readonly Id[];
  reason?: string;
}

/** Opens an archived channel for messages again. */
export const restoreChannelAsync =
  (_roomId: Id): AppThunk<Promise<void>> =>
  async () => {};

export const openConvertToChannel =
  (_group: GroupToConvert): AppThunk =>
  () => {};

export type ChannelChange = 'make_private' | 'make_public' | 'archive' | 'leave' | 'delete';

interface ChannelToChange {
  id: string;
  teamId: number | null;
  name: string;
}

/** Asks before a channel is changed for everybody, or left. */
export const openChannelConfirm =
  (_kind: ChannelChange, _channel: ChannelToChange): AppThunk =>
  () => {};
