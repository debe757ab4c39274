/*
 * Gives access to what surrounds the conversations: agents, help, prompts, the assistant's memory
 * and uploaded attachments. Each function is a single request without a schema check, so the
 * values in a response are unchecked here.
 */
import { buildQuery, send, sendWithoutResult, type Token } from '../../server/chatService/serviceAnswers';
import { aiAskV1 } from '../../server/endpoints/aiAskV1';

export const listAskAiAgents = (token: Token) => send<'agents'>(token, 'GET', aiAskV1.agents);
/**
 * Reading and unpinning use the same path and differ only in the HTTP method.
 */
export const getPinnedAskAiAgent = (token: Token) => send<'pinned_agent'>(token, 'GET', aiAskV1.pinnedAgent);
export const unpinAskAiAgent = (token: Token) => sendWithoutResult(token, 'DELETE', aiAskV1.pinnedAgent);
export const getAskAiHelp = (token: Token) => send<'agents'>(token, 'GET', aiAskV1.help);

export const listAskAiPrompts = (token: Token) => send<'prompts' | 'truncated'>(token, 'GET', aiAskV1.prompts);
/** Reports to the server that a prompt was used. */
export const useAskAiPrompt = (token: Token, promptId: number) =>
  sendWithoutResult(token, 'POST', aiAskV1.usePrompt(promptId));

export const listAskAiMemory = (token: Token, query?: string) =>
  send<'facts' | 'pagination' | 'memory_enabled'>(token, 'GET', aiAskV1.memory + buildQuery({ q: query }));
export const forgetAskAiMemoryFact = (token: Token, factId: number) =>
  sendWithoutResult(token, 'DELETE', aiAskV1.memoryFact(factId));
/**
 * This is the path of the whole list, without a fact id. `forgetAskAiMemoryFact` is the one that
 * removes a single fact.
 */
export const clearAskAiMemory = (token: Token) => sendWithoutResult(token, 'DELETE', aiAskV1.memory);

export function uploadAskAiAttachments(token: Token, files: readonly File[]) {
  const form = new FormData();
  // `append` keeps the earlier entries with the same name, so the form carries every file. With
  // `set`, only the last one would remain.
  for (const file of files) form.append('files[]', file, file.name);
  return send<'attachments'>(token, 'POST', aiAskV1.attachments, { body: form });
}
