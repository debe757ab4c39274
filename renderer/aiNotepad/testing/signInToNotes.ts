import { authSliceActions } from '../../auth/authSlice';
import { AppNav } from '../../foundation/session/AppNav';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { hydrate } from '../notesCache/cacheThunks';

/** Signs out, then signs in again with the data that this device has stored for the user. */
export async function signInToNotes(currentUserId = 7): Promise<void> {
  endSession();
  AppNav.Set('domain', 'acme');
  AppNav.Set('UserID', String(currentUserId));
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true, domain: 'acme' }));
  await store.dispatch(hydrate());
}
