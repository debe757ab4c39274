import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

interface CommonState {
  appLanguage: string;
  /** Chats with unread messages, for the badge. */
  unreadChatsCount: number;
  /** The tenant said that it is down; requests wait until a probe succeeds. */
  serverDown: boolean;
  /** Requests have failed for want of a server, and none has been answered since. Others are still sent. */
  isFailing: boolean;
  /** A browser tab has put off bringing its data up to date until somebody looks at it. */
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
