import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/** Returns a function that returns true as long as the same messages are shown and no answer is being written. */
export function whileTranscriptUnchanged(getState: () => RootState): () => boolean {
  const stillSignedIn = whileSignedIn(getState);
  const { conversationId, messages } = getState().askAi;
  return () => {
    const { askAi } = getState();
    const isSame = askAi.conversationId === conversationId && askAi.messages === messages;
    return stillSignedIn() && isSame && askAi.status !== 'streaming';
  };
}
