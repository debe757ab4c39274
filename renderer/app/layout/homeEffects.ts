import { useEffect, useRef } from 'react';
import { shallowEqual, useSelector } from 'react-redux';
import { DAY_MS } from '../../../common/durations';
import { getMe } from '../../auth/profile/getMe';
import { refreshChats } from '../../chats/rooms/loadRoomList';
import { saveChatsToLocal } from '../../chats/store/saveChatsToLocal';
import { currentAccountKey } from '../../composer/unsent/composerDb';
import { imageCacheMessageTypes } from '../../foundation/database/historyMessageTypes';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { getLoginHash, makeLoginHash, setLoginHash } from '../../foundation/identity/loginHash';
import { KV } from '../../foundation/KV';
import { monitorMemoryUsage } from '../../foundation/monitorMemoryUsage';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { useIsReachable } from '../../foundation/session/useIsReachable';
import { type RootState, store } from '../../foundation/store/store';
import { applyShortcuts } from '../../preferences/shortcuts/applyShortcuts';
import { selectShortcutFeatureGates } from '../../screencapture/requests/clipsSlice';
import { useDockMenuState } from '../commands/useDockMenuState';
import { useChatHistoryWorker } from './useChatHistoryWorker';
import { useSleepWakeWorker } from './useSleepWakeWorker';

const SAVE_MS = 300_000;
const KEPT_DAYS = 15;
/** Limits the pause before the next retry to 20 seconds. */
const MOST_FAILURES = 4;
const EXPIRED_AT = 'ImageCacheTimestamp';

async function refreshAll(): Promise<void> {
  await store.dispatch(getMe());
  const { isLoggedIn, currentUserId } = store.getState().auth;
  platform.ipc.send('initAnalytics', isLoggedIn ? currentUserId : '');
}

/** Tells the host who has signed in, for its menus and for windows that need the session, such as calls. */
function reportSignIn(): void {
  const { recorder } = store.getState();
  const { useClips, Domain, SessionId } = AppNav.Get();
  const clipsEnabled = useClips && recorder?.featureEnabled === true;
  platform.ipc.send('loggedIn', { clipsEnabled, person: currentAccountKey() });
  platform.ipc.send('setLoginCookie', Domain, SessionId);
}

function expireImageCache(now = Date.now()): void {
  const last = Number(localStorage.getItem(EXPIRED_AT));
  const isDue = last > 0 && Math.floor((now - last) / DAY_MS) > KEPT_DAYS;
  if (!last || isDue) localStorage.setItem(EXPIRED_AT, String(now));
  if (isDue) KV.chatHistoryWorker?.postMessage({ type: imageCacheMessageTypes.IMAGE_CLEAR_DATA });
}

export function useHomeEffects(): void {
  const isOnline = useSelector((state: RootState) => state.navigation.isOnline);
  const isReachable = useIsReachable();
  const isLoggedIn = useSelector((state: RootState) => state.auth.isLoggedIn);
  const currentUserId = useSelector((state: RootState) => state.auth.currentUserId);
  useChatHistoryWorker();
  useSleepWakeWorker(() => isLoggedIn && void refreshAll());

  useEffect(() => {
    reportSignIn();
    const { domain, username } = store.getState().auth;
    if (!getLoginHash()) setLoginHash(makeLoginHash(domain, username));
    expireImageCache();
    if (isDesktopBuild) monitorMemoryUsage();
    const timer = setInterval(() => store.dispatch(saveChatsToLocal()), SAVE_MS);
    return () => clearInterval(timer);
  }, []);
  useDockMenuState();

  useEffect(() => {
    if (isOnline && isLoggedIn) void refreshAll();
  }, [isOnline, isLoggedIn]);

  // Releases the system-wide shortcuts of disabled features, so that other programs can use them.
  const { recorder, notepad } = useSelector(selectShortcutFeatureGates, shallowEqual);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the shortcuts must be registered again when the recorder or the notepad is enabled or disabled
  useEffect(() => {
    if (isDesktopBuild) void store.dispatch(applyShortcuts());
  }, [recorder, notepad]);

  // Loads the chat list only if it is missing or out of date. Afterwards, the push connection keeps it up to date. If only
  // this request fails, the server counts as reachable again after each failure. Without `failures`, the retries would
  // then always start again with the shortest pauses.
  const failures = useRef(0);
  useEffect(() => {
    const isMissing = store.getState().chats.areChatsDirty;
    if (!isReachable || !currentUserId || !isMissing) return;
    void store.dispatch(refreshChats({ failures: failures.current }));
    failures.current = Math.min(failures.current + 1, MOST_FAILURES);
  }, [isReachable, currentUserId]);
}
