import { KV } from '../../foundation/KV';
import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { storeLanguage } from '../../foundation/text/pageLanguage';
import { changePageLanguage } from '../../foundation/text/translator';
import { checkConnectivityWeb } from './checkConnectivityWeb';
import { appLanguageChanged, serverMarked, setIsAppDirty, unreadChatsCounted } from './commonSlice';
import { keepProbing } from './keepProbing';
import { serverDownWatch, stopServerDownTimer } from './serverDownWatch';

const changeAppLanguge =
  ({ lang }: { lang: string }): AppThunk =>
  (dispatch) => {
    storeLanguage(lang);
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

/** Marks the server as down. `KV.isServerDown` is for code that doesn't import the store, such as the request layer. */
const setServerDown = (): AppThunk => (dispatch) => {
  KV.isServerDown = true;
  dispatch(serverMarked({ isDown: true }));
};

const setServerUP = (): AppThunk => (dispatch) => {
  stopServerDownTimer();
  KV.isServerDown = false;
  dispatch(serverMarked({ isDown: false }));
};

/** Blocks every request until a check reaches the server again. */
const setServerDownEnable = (): AppThunk => (dispatch) => {
  // Counts each outage only once, although many requests may fail in it.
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
