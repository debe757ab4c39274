/*
 * Brings the data of a running client up to date in a fixed order: the bootstrap if it hasn't
 * settled, the chats, a chat that the website has requested, and then the profile, settings and
 * directory. The bootstrap and the chats are awaited one after the other. The later loads are only
 * started, so the returned promise can resolve before they finish. A web client without the focus
 * skips all this and only marks the app as dirty.
 */
import { getDomainConfigAsync } from '../auth/domainConfig/getDomainConfigAsync';
import { getMe } from '../auth/profile/getMe';
import { selectBootstrapSettled, selectChatAppAccessible } from '../bootstrap/bootstrapSelectors';
import { hydrateDesktopBootstrap } from '../bootstrap/hydrateDesktopBootstrap';
import { refreshChats } from '../chats/rooms/loadRoomList';
import { saveChatsToLocal } from '../chats/store/saveChatsToLocal';
import { catchUpOpenRoom } from '../conversation/history/catchUpOpenRoom';
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { startSessionTimer, stopSessionTimer } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { randomDelaySeconds } from '../foundation/utils/timing';
import { getAllChatUserDataAsync } from '../people/loadPeople';
import { commonActions } from '../server/connectivity/commonActions';
import { openRequestedChat } from './openRequestedChat';

const refreshConfigAndMe = (): AppThunk => (dispatch) => {
  log.info('[navigation actions]: refreshConfigAndMe');
  void dispatch(getMe());
  void dispatch(getDomainConfigAsync(false));
};

const refreshOpenChats = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (!selectChatAppAccessible(getState())) {
    log.info('[navigation actions]: refreshCurrentData — no Chat, skipping chat loads');
    return;
  }
  // The open room comes first, then the list. Saving comes last, so that the local copy is made
  // from the refreshed chats.
  await dispatch(catchUpOpenRoom());
  await dispatch(refreshChats());
  dispatch(saveChatsToLocal());
};

/**
 * Every refresh uses this same timer name, so a later refresh can stop the timer of an earlier
 * one.
 */
const DIRECTORY = 'first people';

/**
 * Loads the first page of the directory if it has never been loaded. Waits for a random time, so that many clients
 * don't send this request at the same moment.
 */
const loadPeopleLater = (): AppThunk => (dispatch, getState) => {
  // Any stored value counts as loaded, even an empty list.
  if (localStorage.getItem('peopleIds') !== null) return;
  stopSessionTimer(DIRECTORY);
  startSessionTimer(DIRECTORY, randomDelaySeconds() * 1000, () => {
    // Checked when the timer fires and not when it starts, because the directory may have been
    // loaded during the delay.
    if (getState().peopleData.isDirty) void dispatch(getAllChatUserDataAsync());
  });
};

/**
 * Called when the data is more than eight hours old. Refreshes the chats, the user's profile and the company's
 * settings.
 */
export const refreshCurrentData = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  try {
    log.info('[navigation actions]: refreshCurrentData Start');
    if (!isDesktopBuild && !KV.isOnFocus) {
      log.info('[navigation actions]: Webchat Not Selected - No Refresh Data Mark Application Dirty');
      dispatch(commonActions.setIsAppDirty());
      return;
    }
    // Without a session ID, the bootstrap is skipped, but the steps below still run.
    if (!selectBootstrapSettled(getState()) && getState().auth.sessionId) await dispatch(hydrateDesktopBootstrap());
    await dispatch(refreshOpenChats());
    if (!isDesktopBuild) dispatch(openRequestedChat());
    dispatch(refreshConfigAndMe());
    dispatch(loadPeopleLater());
    log.info('[navigation actions]: refreshCurrentData End');
  } catch (failure) {
    // A failure in an awaited step skips the steps after it. The caller isn't told, because the
    // promise still resolves.
    log.error('[navigation]', (failure as Error)?.message);
  }
};
