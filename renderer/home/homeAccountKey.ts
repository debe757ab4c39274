import { sessionNumber } from '../foundation/session/sessionLife';
import type { RootState } from '../foundation/store/store';

/** Names the person whose Today and calendar the store holds. */
export const homeAccountKey = ({ auth }: RootState): string => `${auth.domain ?? ''}:${auth.currentUserId ?? ''}`;

/** Another one from every sign-in on: what a view keeps of a person is bound to it. */
export const homeContextKey = (state: RootState): string => `${homeAccountKey(state)}:${sessionNumber()}`;
