import type { AppThunk } from '../../foundation/store/store';
import type { Poll } from '../../server/chatAdapters/records';

interface PollAddress {
  roomId: number;
  serverId: number;
  poll: Poll;
}

export const votePollAsync =
  (_address: PollAddress, _optionIndex: number): AppThunk<Promise<boolean>> =>
  async () =>
    false;

export const closePollAsync =
  (_address: PollAddress): AppThunk<Promise<boolean>> =>
  async () =>
    false;
