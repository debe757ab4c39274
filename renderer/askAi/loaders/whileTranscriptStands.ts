import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/** Gives a test whether the person still has the same transcript before them, and no answer is being written in it. */
export function whileTranscriptStands(getState: () => RootState): () => boolean {
  const stillSignedIn = whileSignedIn(getState);
  const { conversationId, messages } = getState().askAi;
  return () => {
    const { askAi } = getState();
    const isSame = askAi.conversationId === conversationId && askAi.messages === messages;
    return stillSignedIn() && isSame && askAi.status !== 'streaming';
  };
}
