/*
 * Holds the update status and the state of the release notes dialog and the notice after an
 * update. The reducers only record what they are told: loading, storing and deciding when to show
 * something is left to the code that dispatches. The one outside value is the last seen version,
 * which is read from the browser's storage when the initial state is created.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { Release } from '../../common/releaseNotes';
import type { UpdateState } from '../../common/updateState';

interface WhatsNew {
  open: boolean;
  /** The version to which the dialog scrolls when it opens. */
  focusVersion: string | null;
  /**
   * Null until the online notes have loaded once. An empty array means that they loaded and
   * contain no releases.
   */
  online: Release[] | null;
  onlineStatus: 'idle' | 'loading' | 'ready' | 'failed';
  seenVersion: string | null;
  /** The version to which the app was updated. Null when the notice about the update is hidden. */
  updatedTo: string | null;
}

interface AppUpdateState {
  status: UpdateState | null;
  whatsNew: WhatsNew;
}

/**
 * Access to `localStorage` can throw, for example when storage is blocked. Null is then returned,
 * the same as when nothing was stored, so the store can still be created.
 */
function readSeenVersion(): string | null {
  try {
    return localStorage.getItem('whatsNewSeenVersion');
  } catch {
    return null;
  }
}

/**
 * A function, so the storage is read when the reducer first needs a state and not when the module
 * is imported.
 */
const initialState = (): AppUpdateState => ({
  status: null,
  whatsNew: {
    open: false,
    focusVersion: null,
    online: null,
    onlineStatus: 'idle',
    seenVersion: readSeenVersion(),
    updatedTo: null,
  },
});

const slice = createSlice({
  name: 'appUpdate',
  initialState,
  reducers: {
    updateStatusReceived: (state, { payload }: PayloadAction<UpdateState>) => {
      state.status = payload;
    },
    whatsNewOpened: ({ whatsNew }, { payload }: PayloadAction<{ focusVersion?: string | null } | undefined>) => {
      // Without a version, an earlier target is cleared, so the dialog does not scroll to it
      // again.
      whatsNew.open = true;
      whatsNew.focusVersion = payload?.focusVersion ?? null;
    },
    whatsNewClosed: ({ whatsNew }) => {
      whatsNew.open = false;
      whatsNew.focusVersion = null;
    },
    // Changes only the store. The stored value that `readSeenVersion` reads is not written here.
    whatsNewSeen: ({ whatsNew }, { payload }: PayloadAction<string>) => {
      whatsNew.seenVersion = payload;
    },
    onlineChangelogLoading: ({ whatsNew }) => {
      // Leaves `online` alone, so notes from an earlier load remain available meanwhile.
      whatsNew.onlineStatus = 'loading';
    },
    onlineChangelogLoaded: ({ whatsNew }, { payload }: PayloadAction<Release[] | null>) => {
      whatsNew.onlineStatus = payload ? 'ready' : 'failed';
      // If loading fails, the release notes that were loaded earlier are kept.
      if (payload) whatsNew.online = payload;
    },
    updatedNoticeShown: ({ whatsNew }, { payload }: PayloadAction<string>) => {
      whatsNew.updatedTo = payload;
    },
    updatedNoticeDismissed: ({ whatsNew }) => {
      whatsNew.updatedTo = null;
    },
  },
});

export const appUpdateReducer = slice.reducer;
export const {
  updateStatusReceived,
  whatsNewOpened,
  whatsNewClosed,
  whatsNewSeen,
  onlineChangelogLoading,
  onlineChangelogLoaded,
  updatedNoticeShown,
  updatedNoticeDismissed,
} = slice.actions;
