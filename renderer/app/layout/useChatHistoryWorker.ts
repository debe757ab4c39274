import { useEffect } from 'react';
import { deleteChatAndMessageFromStore, loadCacheData } from '../../chats/lifecycle/cachedChats';
import { tidyStorage } from '../../foundation/database/cacheChanges';
import { clearChatCaches } from '../../foundation/database/clearChatCaches';
import { createChatHistoryWorker } from '../../foundation/database/createChatHistoryWorker';
import { historyMessageTypes, imageCacheMessageTypes } from '../../foundation/database/historyMessageTypes';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { store } from '../../foundation/store/store';
import { setMediaCacheData } from '../../media/setMediaCacheData';

interface LogLine {
  level?: string;
  tag: string;
  data?: unknown;
}

// biome-ignore lint/suspicious/noExplicitAny: the type of the payload depends on the type of the message
const handlers: Record<string, (payload: any, message: any) => void> = {
  [historyMessageTypes.HISTORYALLDATA]: (history) => store.dispatch(loadCacheData(history)),
  [historyMessageTypes.HISTORYCHATDELETE]: (chatId) => store.dispatch(deleteChatAndMessageFromStore(chatId)),
  [imageCacheMessageTypes.IMAGE_DATA]: (entry) => store.dispatch(setMediaCacheData(entry)),
  [historyMessageTypes.IDB_WORKER_LOG](_payload, { level, tag, data }: LogLine) {
    if (level === 'error') log.error(tag, data);
    else log.info(tag, String(data));
  },
};

function onMessage({ data }: MessageEvent): void {
  handlers[data?.type]?.(data.payload, data);
}

function endWorker(worker: Worker): void {
  KV.chatHistoryWorker = null;
  worker.terminate();
  // The sign-out has already deleted the stored chats, but the worker may have stored some again before it ended.
  const report = (failure: Error) => log.error('[useChatHistoryWorker]', failure?.message);
  if (!store.getState().auth.isLoggedIn) clearChatCaches().then(tidyStorage).catch(report);
}

/** Runs the worker that stores images and chat history on this device, while the home page is mounted. */
export function useChatHistoryWorker(): void {
  useEffect(() => {
    let worker: Worker;
    try {
      worker = createChatHistoryWorker();
    } catch (failure) {
      log.error('[useChatHistoryWorker]', (failure as Error)?.message);
      return undefined;
    }
    worker.addEventListener('message', onMessage);
    KV.chatHistoryWorker = worker;
    worker.postMessage({ type: historyMessageTypes.HISTORY_GET_DATA_ALL, payload: '' });
    return () => endWorker(worker);
  }, []);
}
