import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { changePageLanguage } from '../../foundation/text/translator';
import { checkConnectivityWeb } from './checkConnectivityWeb';
import { appLanguageChanged, serverMarked, unreadChatsCounted } from './commonSlice';
import { serverDownWatch } from './serverDownWatch';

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
  clearInterval(serverDownWatch.timer);
  KV.isServerDown = false;
  dispatch(serverMarked({ isDown: false }));
};

/** Holds every request until the tenant answers a probe again. */
const setServerDownEnable = (): AppThunk => (dispatch) => {
  serverDownWatch.marks.push(Date.now());
  dispatch(setServerDown());
  if (serverDownWatch.timer === undefined) dispatch(checkConnectivityWeb());
  clearInterval(serverDownWatch.timer);
  serverDownWatch.timer = setInterval(() => {
    try {
      dispatch(checkConnectivityWeb());
    } catch (error) {
      log.error('[commonactions] setServerDownEnable error->', (error as Error).stack);
    }
  }, PROBE_EVERY_MS);
};

export const commonActions = {
  changeAppLanguge,
  setUnreadChatsCount,
  setServerDown,
  setServerUP,
  checkConnectivityWeb,
  setServerDownEnable,
};
