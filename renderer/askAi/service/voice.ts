import { send, sendWithoutResult, type Token } from '../../server/chatService/serviceAnswers';
import { aiAskV1 } from '../../server/endpoints/aiAskV1';

/** Requests the tokens and addresses that are needed to start a voice conversation. */
export const mintVoiceToken = (token: Token) => send<'data'>(token, 'POST', aiAskV1.voiceToken);
export const endVoiceSession = (token: Token, sessionId: string) =>
  sendWithoutResult(token, 'POST', aiAskV1.voiceSessionEnd(sessionId));
