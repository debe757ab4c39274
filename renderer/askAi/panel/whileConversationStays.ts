import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

/** Gives a test whether the same person is still in the same conversation: what was asked for there belongs nowhere else. */
export function whileConversationStays(getState: () => RootState): () => boolean {
  const stillSignedIn = whileSignedIn(getState);
  const { conversationId } = getState().askAi;
  return () => stillSignedIn() && getState().askAi.conversationId === conversationId;
}
