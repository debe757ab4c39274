import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { defaultShortcutBindings, type ShortcutBindings } from '../../../common/shortcutDefinitions';
import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import type { RootState } from '../../foundation/store/store';

export interface ClipTarget {
  roomId: number;
  roomName?: string;
  parentMessageId?: number;
  inThread?: boolean;
}

export interface CaptureRequest {
  /** ID of the command, for example `clips.captureVideo`. */
  action: string;
  requestId: number;
  sendTo?: ClipTarget;
}

interface ClipsState {
  /** The requested capture, until the Clips panel has accepted it. */
  pendingCapture: CaptureRequest | null;
  /**
   * True once the user has requested a capture or dropped files to upload. The Clips panel then stays loaded, even
   * while it is hidden.
   */
  panelKeepAlive: boolean;
  requestSeq: number;
  shortcuts: ShortcutBindings;
  /**
   * Keyed by command ID. Tells whether the host could register the shortcut: `conflict` when another program uses it.
   */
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
    /**
     * Called when the panel must stay loaded, because a capture or an upload continues while the user is in another
     * panel.
     */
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
 * Returns which features are enabled. Shortcuts of disabled features stay free for other programs. Until the server has
 * responded, the features of the last run count.
 */
export const selectShortcutFeatureGates = (state: RootState) => ({
  recorder: state.recorder?.featureEnabled ?? selectAppAccessible('recorder')(state) ?? false,
  notepad: state.aiNotepad?.featureEnabled ?? selectAppAccessible('ai_notepad')(state) ?? false,
});
