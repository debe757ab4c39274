import { type Action, configureStore, type ThunkAction, type ThunkDispatch } from '@reduxjs/toolkit';
import { lateBound } from '../lateBound';
import { channelInfoFromChats, setChannelResolver } from '../messageText/channelMentions';
import { actionLogger } from './actionLogger';
import { batchStoreUpdates } from './batchStoreUpdates';
import { type RootState, resetOnLogout } from './rootReducer';

export type { RootState };

const together = batchStoreUpdates();

/** The only store of the page. A sign-out resets its state, but doesn't replace the store. */
export const store = configureStore({
  reducer: resetOnLogout,
  // Redux Toolkit's checks are switched off. They go through the whole state after every action, which is noticeably
  // slow with thousands of chats.
  middleware: (defaults) =>
    defaults({ serializableCheck: false, immutableCheck: false }).prepend(together.middleware).concat(actionLogger),
  enhancers: (defaults) => defaults({ autoBatch: false }).concat(together.enhancer),
  devTools: false,
});

lateBound.setStore(store);
setChannelResolver((roomId) => channelInfoFromChats(store.getState().chats, roomId));

export type AppDispatch = ThunkDispatch<RootState, undefined, Action>;
export type AppThunk<Result = void> = ThunkAction<Result, RootState, undefined, Action>;
