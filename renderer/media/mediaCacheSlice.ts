/*
 * Keeps the addresses of cached images in the store. The reducers neither limit the size nor
 * choose what to remove: whoever dispatches the eviction passes the keys.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

const slice = createSlice({
  name: 'mediaCache',
  /** Image addresses by cache key, oldest first. */
  initialState: {} as Record<string, string>,
  reducers: {
    setMediaCache(cache, { payload }: PayloadAction<{ key: string; value: string }>) {
      // A key that is already present keeps its place in the order, so a new value doesn't make it
      // younger.
      cache[payload.key] = payload.value;
    },
    mediaCacheEvicted(cache, { payload }: PayloadAction<string[]>) {
      for (const key of payload) delete cache[key];
    },
  },
});

export const mediaCacheReducer = slice.reducer;
export const { setMediaCache, mediaCacheEvicted } = slice.actions;
