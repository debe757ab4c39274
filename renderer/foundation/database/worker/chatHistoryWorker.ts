import { handleChatHistoryMessage } from './ChatHistory';
import { handleImageCacheMessage } from './ImageCache';
import { workerLog } from './workerLog';

/** Changes of the history are read, change and write of whole records: one after another, in the order they came. */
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
