import { useEffect } from 'react';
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

// biome-ignore lint/suspicious/noExplicitAny: each message brings the payload of its own type
const handlers: Record<string, (payload: any, message: any) => void> = {
  [imageCacheMessageTypes.IMAGE_DATA]: (entry) => store.dispatch(setMediaCacheData(entry)),
  [historyMessageTypes.IDB_WORKER_LOG](_payload, { level, tag, data }: LogLine) {
    if (level === 'error') log.error(tag, data);
    else log.info(tag, String(data));
  },
};

function onMessage({ data }: MessageEvent): void {
  handlers[data?.type]?.(data.payload, data);
}

/** Runs the worker that keeps pictures and history on this device, as long as the home page shows. */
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
    return () => {
      KV.chatHistoryWorker = null;
      worker.terminate();
    };
  }, []);
}
