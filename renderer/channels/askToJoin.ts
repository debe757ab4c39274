import { chatService } from '../server/chatService/chatService';
import type { Token } from '../server/chatService/serviceAnswers';
import type { Id } from '../server/endpoints/pathParts';
import { repeatUntilKnown } from '../server/lostAnswers/sendUntilKnown';

/** Joins a channel. Who has joined already only gets its room, so that a lost answer can be asked for again. */
export const askToJoin = (token: Token, channelId: Id) =>
  repeatUntilKnown({ tag: '[channels/join]', send: () => chatService.joinChannel(token, channelId) });
