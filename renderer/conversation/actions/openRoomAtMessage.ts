import type { AppThunk } from '../../foundation/store/store';

export type OpenResult = 'opened' | 'room_not_in_list' | 'message_not_found' | 'failed';

export interface MessagePlace {
  roomId: number;
  messageId?: number | null;
  logTag: string;
  /** The caller goes on when the room isn't listed. */
  quietIfUnlisted?: boolean;
  threadRootId?: number | null;
}

export const openRoomAtMessage =
  (_place: MessagePlace): AppThunk<Promise<OpenResult>> =>
  async () =>
    'failed';
