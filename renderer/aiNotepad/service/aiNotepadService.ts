import { aiNotepadV1 } from '../../server/endpoints/aiNotepadV1';
import { transactions } from '../../server/transactions';

export const aiNotepadService = {
  getPusherAuth: (token: string | null | undefined, channelName: string, socketId: string): Promise<unknown> =>
    transactions.postRequest(aiNotepadV1.pusherAuth, { channel_name: channelName, socket_id: socketId }, token),
};
