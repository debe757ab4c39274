import { sessionNumber } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';

/** Identifies the signed-in user, to check to whom the data in the store belongs. */
export const homeAccountKey = ({ auth }: RootState): string => `${auth.domain ?? ''}:${auth.currentUserId ?? ''}`;

/** Changes with each sign-in. As a React key, it makes a view lose the state of the last session. */
export const homeContextKey = (state: RootState): string => `${homeAccountKey(state)}:${sessionNumber()}`;
