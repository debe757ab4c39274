import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { Bootstrap, RememberedBootstrap } from './bootstrapRecords';
import { readRememberedBootstrap, readStoredDomain } from './rememberedBootstrap';

type BootstrapStatus = 'idle' | 'loading' | 'ready' | 'unsupported' | 'failed';

interface DesktopBootstrapState extends Partial<Bootstrap> {
  status: BootstrapStatus;
  /** The time of the last bootstrap response, in milliseconds since 1970. */
  hydratedAt: number | null;
  remembered: RememberedBootstrap | null;
  attemptsFailed: number;
  /** True when the bootstrap response takes so long that the rail shows buttons without waiting for it. */
  waitedPastSkeleton: boolean;
}

const initialState = (): DesktopBootstrapState => ({
  status: 'idle',
  hydratedAt: null,
  remembered: readRememberedBootstrap(readStoredDomain()),
  attemptsFailed: 0,
  waitedPastSkeleton: false,
});

const slice = createSlice({
  name: 'desktopBootstrap',
  initialState,
  reducers: {
    bootstrapRequested(state) {
      if (state.status === 'failed') {
        // During a retry, `attemptsFailed` and `waitedPastSkeleton` keep their values. Otherwise, the rail would show
        // its placeholders again.
        state.status = 'loading';
        return;
      }
      if (state.status === 'idle') state.status = 'loading';
      state.attemptsFailed = 0;
      state.waitedPastSkeleton = false;
    },
    bootstrapAttemptFailed(state) {
      state.attemptsFailed += 1;
    },
    bootstrapWaitedPastSkeleton(state) {
      if (state.status === 'loading') state.waitedPastSkeleton = true;
    },
    bootstrapLoaded(state, { payload }: PayloadAction<Bootstrap & { remembered?: RememberedBootstrap | null }>) {
      Object.assign(state, payload);
      state.status = 'ready';
      state.hydratedAt = Date.now();
      state.attemptsFailed = 0;
      state.waitedPastSkeleton = false;
    },
    bootstrapUnsupported(state) {
      state.status = 'unsupported';
    },
    bootstrapFailed(state) {
      if (state.status !== 'ready') state.status = 'failed';
    },
  },
});

export const desktopBootstrapReducer = slice.reducer;
export const {
  bootstrapRequested,
  bootstrapAttemptFailed,
  bootstrapWaitedPastSkeleton,
  bootstrapLoaded,
  bootstrapUnsupported,
  bootstrapFailed,
} = slice.actions;
