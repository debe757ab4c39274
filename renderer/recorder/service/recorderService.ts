import { recorderV1 } from '../../server/endpoints/recorderV1';
import { transactions } from '../../server/transactions';

export const recorderService = {
  getPusherAuth: (token: string | null | undefined, channelName: string, socketId: string): Promise<unknown> =>
    transactions.postRequest(recorderV1.pusherAuth, { channel_name: channelName, socket_id: socketId }, token),
};
