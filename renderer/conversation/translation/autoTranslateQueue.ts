interface TranslationRequest {
  id: string;
  text: string;
}

type Send = (request: TranslationRequest) => unknown;

const INTERVAL_MS = 300;

/**
 * Returns a queue that sends each translation request only once, and pauses between two requests. Otherwise, a busy
 * room would cause too many requests at once.
 */
export function autoTranslateQueue({ intervalMs = INTERVAL_MS }: { intervalMs?: number } = {}) {
  const accepted = new Set<string>();
  const waiting: { request: TranslationRequest; send: Send }[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isSending = false;

  function sendNext(): void {
    timer = undefined;
    const next = waiting.shift();
    if (!next) return;
    isSending = true;
    try {
      next.send(next.request);
    } finally {
      isSending = false;
    }
    if (waiting.length > 0) timer = setTimeout(sendNext, intervalMs);
  }

  return {
    hasRequested: (id: string): boolean => accepted.has(id),

    enqueue(requests: readonly TranslationRequest[], send: Send): void {
      for (const request of requests) {
        if (!request.id || accepted.has(request.id)) continue;
        accepted.add(request.id);
        waiting.push({ request, send });
      }
      if (timer === undefined && !isSending) sendNext();
    },

    /**
     * Forgets all waiting and sent requests. Called when the session ends, because the next user may read another
     * language.
     */
    forget(): void {
      clearTimeout(timer);
      timer = undefined;
      waiting.length = 0;
      accepted.clear();
    },
  };
}
