import { chatService } from '../server/chatService/chatService';
import type { Token } from '../server/chatService/serviceAnswers';
import type { Id } from '../server/endpoints/pathParts';
import { repeatUntilKnown } from '../server/lostResponses/sendUntilKnown';

/** Joins a channel. If the response was lost, the request is sent again, because joining twice does no harm. */
export const askToJoin = (token: Token, channelId: Id) =>
  repeatUntilKnown({ tag: '[channels/join]', send: () => chatService.joinChannel(token, channelId) });
