import type { AppThunk } from '../../foundation/store/store';
import type { NotifyLevel } from '../../server/chatAdapters/records';

interface RoomNotifyLevel {
  chatId: string;
  roomId: number;
  level: NotifyLevel;
  defaultLevel?: NotifyLevel;
}

export const setRoomNotifyLevelAsync =
  (_choice: RoomNotifyLevel): AppThunk<Promise<boolean>> =>
  async () =>
    false;
