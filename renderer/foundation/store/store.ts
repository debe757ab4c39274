import { type Action, configureStore, type ThunkAction, type ThunkDispatch } from '@reduxjs/toolkit';
import { lateBound } from '../lateBound';
import { channelInfoFromChats, setChannelResolver } from '../messageText/channelMentions';
import { actionLogger } from './actionLogger';
import { type RootState, resetOnLogout } from './rootReducer';
import { tellOnce } from './tellOnce';

export type { RootState };

const together = tellOnce();

/** The page's one store. Sign-out rebuilds its state, never the store. */
export const store = configureStore({
  reducer: resetOnLogout,
  // The checks of the toolkit walk the whole state after every action: with thousands of chats that is felt.
  middleware: (defaults) =>
    defaults({ serializableCheck: false, immutableCheck: false }).prepend(together.middleware).concat(actionLogger),
  enhancers: (defaults) => defaults({ autoBatch: false }).concat(together.enhancer),
  devTools: false,
});

lateBound.setStore(store);
setChannelResolver((roomId) => channelInfoFromChats(store.getState().chats, roomId));

export type AppDispatch = ThunkDispatch<RootState, undefined, Action>;
export type AppThunk<Result = void> = ThunkAction<Result, RootState, undefined, Action>;
