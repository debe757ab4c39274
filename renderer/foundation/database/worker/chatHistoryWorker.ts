import { handleChatHistoryMessage } from './ChatHistory';
import { handleImageCacheMessage } from './ImageCache';
import { workerLog } from './workerLog';

/**
 * Resolves when all requests about the chat history have been handled. They run one after another, because simultaneous
 * changes could overwrite each other.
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
