import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

interface CommonState {
  appLanguage: string;
  unreadChatsCount: number;
  /** True after a 504, a timeout or the maintenance page. Requests are blocked until a check succeeds. */
  serverDown: boolean;
  /**
   * True when requests fail because the server can't be reached. Doesn't block requests. Becomes false some time after
   * the server responds again.
   */
  isFailing: boolean;
  /**
   * Only in the browser build: true when the data was not refreshed because the user was in another tab or window. It
   * is then refreshed when the user returns.
   */
  isAppDirty: boolean;
}

const initialState = (): CommonState => ({
  appLanguage: localStorage.getItem('appLanguage') || 'en-UK',
  unreadChatsCount: 0,
  serverDown: false,
  isFailing: false,
  isAppDirty: false,
});

const slice = createSlice({
  name: 'common',
  initialState,
  reducers: {
    appLanguageChanged: (state, { payload }: PayloadAction<string>) => {
      state.appLanguage = payload;
    },
    unreadChatsCounted: (state, { payload }: PayloadAction<number>) => {
      state.unreadChatsCount = payload;
    },
    serverMarked: (state, { payload }: PayloadAction<{ isDown: boolean }>) => {
      state.serverDown = payload.isDown;
    },
    failingChanged: (state, { payload }: PayloadAction<{ isFailing: boolean }>) => {
      state.isFailing = payload.isFailing;
    },
    setIsAppDirty: (state, { payload }: PayloadAction<boolean | null | undefined>) => {
      state.isAppDirty = payload ?? true;
    },
  },
});

export const commonReducer = slice.reducer;
export const { appLanguageChanged, unreadChatsCounted, serverMarked, failingChanged, setIsAppDirty } = slice.actions;
