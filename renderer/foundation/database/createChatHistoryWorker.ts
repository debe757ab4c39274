/**
 * Resolves the worker's script relative to this module, not the page.
 */
export const createChatHistoryWorker = (): Worker =>
  new Worker(new URL('./worker/chatHistoryWorker.ts', import.meta.url), { type: 'module', name: 'chat-history' });
