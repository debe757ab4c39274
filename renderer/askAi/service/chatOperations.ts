import { composerAssistSchema } from '../../server/apiSchemas/askAi';
import { ask, type Token } from '../../server/chatService/serviceAnswers';
import { aiAskV1 } from '../../server/endpoints/aiAskV1';

export interface ComposerAssistOptions {
  format?: string;
  context?: Record<string, unknown>;
}

/** Writes a text anew, in the way that the mode names. */
export const composerAssist = (token: Token, text: string, mode: string, options: ComposerAssistOptions = {}) =>
  ask(token, 'POST', aiAskV1.composerAssist, composerAssistSchema, { body: { text, mode, ...options } });
