import { handleChatHistoryMessage } from './ChatHistory';
import { handleImageCacheMessage } from './ImageCache';
import { workerLog } from './workerLog';

/**
 * Resolves when the worker has handled the latest request about the chat history. Such requests are handled one after
 * another, because each change reads, modifies and writes a whole record.
 */
let lastHistoryWork: Promise<unknown> = Promise.resolve();

globalThis.onmessage = ({ data }: MessageEvent) => {
  const type: unknown = data?.type;
  if (typeof type !== 'string') return;
  if (type.startsWith('HISTORY')) {
    lastHistoryWork = lastHistoryWork
      .then(() => handleChatHistoryMessage(data))
      .catch((failure) => workerLog.error('[iDB/index] onmessage', failure));
  } else if (type.startsWith('IMAGE')) {
    handleImageCacheMessage(data).catch((failure) => workerLog.error('[iDB/index] onmessage', failure));
  }
};
