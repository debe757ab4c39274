import type { RootState } from '../../foundation/store/store';

/** Names one sign-in: an answer asked for under another one is not for this person. Null while nobody is signed in. */
export const askAiScopeKey = ({ auth }: RootState): string | null =>
  auth.sessionId ? JSON.stringify([auth.domain, auth.currentUserId, auth.username]) : null;
