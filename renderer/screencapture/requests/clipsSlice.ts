import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { defaultShortcutBindings, type ShortcutBindings } from '../../../common/shortcutDefinitions';
import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import type { RootState } from '../../foundation/store/store';

/** Where the result of a capture goes. */
export interface ClipTarget {
  roomId: number;
  roomName?: string;
  parentMessageId?: number;
  inThread?: boolean;
}

export interface CaptureRequest {
  /** Such as "clips.captureVideo". */
  action: string;
  requestId: number;
  sendTo?: ClipTarget;
}

interface ClipsState {
  /** Waits for the Clips panel to take it. */
  pendingCapture: CaptureRequest | null;
  /** From the first request on, the panel stays ready. */
  panelKeepAlive: boolean;
  requestSeq: number;
  shortcuts: ShortcutBindings;
  /** What the host said of the last registration of shortcuts. */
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
    /** Something was begun in the panel: it goes on when the person goes elsewhere. */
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

/** Shortcuts of features that the company doesn't have stay free for others. Until they say so, the last rail tells. */
export const selectShortcutFeatureGates = (state: RootState) => ({
  recorder: state.recorder?.featureEnabled ?? selectAppAccessible('recorder')(state) ?? false,
  notepad: state.aiNotepad?.featureEnabled ?? selectAppAccessible('ai_notepad')(state) ?? false,
});
