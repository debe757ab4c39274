import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/** Returns a function that returns true as long as the same user has the same conversation open. */
export function whileConversationStays(getState: () => RootState): () => boolean {
  const stillSignedIn = whileSignedIn(getState);
  const { conversationId } = getState().askAi;
  return () => stillSignedIn() && getState().askAi.conversationId === conversationId;
}
