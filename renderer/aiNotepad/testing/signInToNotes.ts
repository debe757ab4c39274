import { authSliceActions } from '../../auth/authSlice';
import { AppNav } from '../../foundation/session/AppNav';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { hydrate } from '../notesCache/cacheThunks';

/** Ends the session before, and begins one with what the device has of the person. */
export async function signInToNotes(currentUserId = 7): Promise<void> {
  endSession();
  AppNav.Set('domain', 'acme');
  AppNav.Set('UserID', String(currentUserId));
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true, domain: 'acme' }));
  await store.dispatch(hydrate());
}
