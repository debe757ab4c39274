import { z } from 'zod';
import { currentDomain } from '../../foundation/addresses';
import { urlScheme } from '../../foundation/identity/appIdentity';
import type { Id } from '../../server/endpoints/pathParts';
import { recorderV1 } from '../../server/endpoints/recorderV1';
import { transactions } from '../../server/transactions';
import * as comments from './commentCalls';
import { getConfig } from './recorderConfig';
import { checkResponse, type Token } from './recorderRequest';
import * as recordings from './recordingCalls';
import * as sharing from './sharingCalls';

export { parseRecorderConfig } from './recorderConfig';

const channelAuthSchema = z.looseObject({ auth: z.string(), channel_data: z.string().optional() });

/** Returns the address of the recording's page on the company's website. Undefined while the company is unknown. */
export function recordingWebUrl(id: Id): string | undefined {
  const domain = currentDomain();
  return domain ? `${urlScheme}://${domain}/apps/recorder/recordings/${id}` : undefined;
}

/** Requests to the company's recorder. They reject with a `RecorderApiError`. */
export const recorderService = {
  getConfig,
  ...recordings,
  ...comments,
  ...sharing,
  /**
   * Doesn't convert the server's errors to a `RecorderApiError`, because the caller reads from them how long to wait
   * before a retry.
   */
  getPusherAuth: async (token: Token, channelName: string, socketId: string) => {
    const body = { channel_name: channelName, socket_id: socketId };
    return checkResponse(
      'getPusherAuth',
      channelAuthSchema,
      await transactions.postRequest(recorderV1.pusherAuth, body, token),
    );
  },
};
