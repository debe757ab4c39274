import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { defaultShortcutBindings, type ShortcutBindings } from '../../../common/shortcutDefinitions';
import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import type { RootState } from '../../foundation/store/store';

/** The chat or thread to which a capture will be sent. */
export interface ClipTarget {
  roomId: number;
  roomName?: string;
  parentMessageId?: number;
  inThread?: boolean;
}

export interface CaptureRequest {
  /** For example `clips.captureVideo`. */
  action: string;
  requestId: number;
  sendTo?: ClipTarget;
}

interface ClipsState {
  /** Waits until the Clips panel accepts it. */
  pendingCapture: CaptureRequest | null;
  /** True from the first request on. The panel then stays loaded, even while it is hidden. */
  panelKeepAlive: boolean;
  requestSeq: number;
  shortcuts: ShortcutBindings;
  /** The host's response to the last registration of shortcuts. */
  registration: Record<string, unknown>;
  windowsKeysChangePending: boolean;
}

const initialState = (): ClipsState => ({
  pendingCapture: null,
  panelKeepAlive: false,
  requestSeq: 0,
  shortcuts: defaultShortcutBindings(),
  registration: {},
  windowsKeysChangePending: false,
});

type Requested = string | { action: string; sendTo?: ClipTarget };

const slice = createSlice({
  name: 'clips',
  initialState,
  reducers: {
    captureRequested: (state, { payload }: PayloadAction<Requested>) => {
      const { action, sendTo } = typeof payload === 'string' ? { action: payload, sendTo: undefined } : payload;
      state.requestSeq += 1;
      state.pendingCapture = { action, requestId: state.requestSeq, ...(sendTo && { sendTo }) };
      state.panelKeepAlive = true;
    },
    captureIntentConsumed: (state) => {
      state.pendingCapture = null;
    },
    /** Something is running in the panel, and must continue when the user switches to another one. */
    panelKeptAlive: (state) => {
      state.panelKeepAlive = true;
    },
    shortcutsLoaded: (state, { payload }: PayloadAction<ShortcutBindings>) => {
      state.shortcuts = payload;
    },
    registrationReported: (state, { payload }: PayloadAction<Record<string, unknown>>) => {
      state.registration = payload;
    },
    windowsKeysChangeNoticed: (state, { payload }: PayloadAction<boolean>) => {
      state.windowsKeysChangePending = payload;
    },
  },
});

export const clipsReducer = slice.reducer;
export const {
  captureRequested,
  captureIntentConsumed,
  panelKeptAlive,
  shortcutsLoaded,
  registrationReported,
  windowsKeysChangeNoticed,
} = slice.actions;

export const selectPendingCapture = ({ clips }: RootState) => clips.pendingCapture;
export const selectClipShortcuts = ({ clips }: RootState) => clips.shortcuts;
export const selectClipsPanelKeepAlive = ({ clips }: RootState) => clips.panelKeepAlive;

/**
 * Shortcuts of disabled features are not registered, so that other programs can use them. Until the server has
 * responded, the apps of the last run count.
 */
export const selectShortcutFeatureGates = (state: RootState) => ({
  recorder: state.recorder?.featureEnabled ?? selectAppAccessible('recorder')(state) ?? false,
  notepad: state.aiNotepad?.featureEnabled ?? selectAppAccessible('ai_notepad')(state) ?? false,
});
