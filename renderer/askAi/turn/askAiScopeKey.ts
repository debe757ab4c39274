import type { RootState } from '../../foundation/store/store';

/** Identifies the signed-in user. Answers that were requested under another key are ignored. Null after a sign-out. */
export const askAiScopeKey = ({ auth }: RootState): string | null =>
  auth.sessionId ? JSON.stringify([auth.domain, auth.currentUserId, auth.username]) : null;
