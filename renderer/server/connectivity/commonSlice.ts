import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

interface CommonState {
  appLanguage: string;
  /** Chats with unread messages, for the badge. */
  unreadChatsCount: number;
  /** The tenant said that it is down; requests wait until a probe succeeds. */
  serverDown: boolean;
  /** The browser build skipped a refresh while nobody looked. */
  isAppDirty: boolean;
}

const initialState = (): CommonState => ({
  appLanguage: localStorage.getItem('appLanguage') || 'en-UK',
  unreadChatsCount: 0,
  serverDown: false,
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
    setIsAppDirty: (state, { payload }: PayloadAction<boolean | null | undefined>) => {
      state.isAppDirty = payload ?? true;
    },
  },
});

export const commonReducer = slice.reducer;
export const { appLanguageChanged, unreadChatsCounted, serverMarked, setIsAppDirty } = slice.actions;
