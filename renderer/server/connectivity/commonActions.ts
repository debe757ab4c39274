import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { changePageLanguage } from '../../foundation/text/translator';
import { checkConnectivityWeb } from './checkConnectivityWeb';
import { appLanguageChanged, serverMarked, setIsAppDirty, unreadChatsCounted } from './commonSlice';
import { serverDownWatch, stopServerDownTimer } from './serverDownWatch';

/** Who writes through an outage of seconds should not notice it. One that lasts is asked about less often. */
const FIRST_PAUSES_MS = [2000, 3000, 5000, 8000, 12_000];
const PROBE_EVERY_MS = 15_000;

/** The page, its texts and the host's menus change their language together. */
const changeAppLanguge =
  ({ lang }: { lang: string }): AppThunk =>
  (dispatch) => {
    localStorage.setItem('appLanguage', lang);
    changePageLanguage(lang);
    platform.ipc.send('app:language', lang);
    dispatch(appLanguageChanged(lang));
  };

const setUnreadChatsCount =
  ({ count }: { count: number }): AppThunk =>
  (dispatch) => {
    KV.unreadChatsCount = count;
    dispatch(unreadChatsCounted(count));
  };

/** The request layer reads the flag without the store. */
const setServerDown = (): AppThunk => (dispatch) => {
  KV.isServerDown = true;
  dispatch(serverMarked({ isDown: true }));
};

const setServerUP = (): AppThunk => (dispatch) => {
  stopServerDownTimer();
  KV.isServerDown = false;
  dispatch(serverMarked({ isDown: false }));
};

/** Asks now, and until `stopServerDownTimer`. */
const keepProbing =
  (probes = 0): AppThunk =>
  (dispatch) => {
    const pauseMs = FIRST_PAUSES_MS[probes] ?? PROBE_EVERY_MS;
    serverDownWatch.serverDownTimer = setTimeout(() => dispatch(keepProbing(probes + 1)), pauseMs);
    try {
      dispatch(checkConnectivityWeb());
    } catch (error) {
      log.error('[commonactions] setServerDownEnable error->', (error as Error).stack);
    }
  };

/** Holds every request until the tenant answers a probe again. */
const setServerDownEnable = (): AppThunk => (dispatch) => {
  // Many requests may fail in one outage.
  if (!KV.isServerDown) serverDownWatch.serverDownMarks.push(Date.now());
  dispatch(setServerDown());
  if (serverDownWatch.serverDownTimer === undefined) dispatch(keepProbing());
};

export const commonActions = {
  changeAppLanguge,
  setUnreadChatsCount,
  setServerDown,
  setServerUP,
  setIsAppDirty,
  checkConnectivityWeb,
  setServerDownEnable,
};
