import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { ChannelLook, RoomKind } from '../../server/chatAdapters/records';

/** How many conversations one forward reaches. */
export const FORWARD_TARGET_LIMIT = 5;
export const FORWARD_NOTE_LIMIT = 2000;

/** A message to forward. What else can be sent to chats joins here, told apart by a `kind`. */
export interface ForwardSource {
  roomId: number;
  serverId: number;
  /** Its text without markup. */
  preview: string;
  authorName: string;
}

export interface ForwardTarget {
  roomId: number;
  name: string;
  kind: RoomKind;
  isPublic: boolean;
  photo: string;
  look: ChannelLook | null;
  /** Why nothing can be sent there; such a target can't be chosen. */
  blockedReason: string | null;
}

/** The open dialog. */
export interface ForwardState {
  source: ForwardSource;
  query: string;
  results: ForwardTarget[];
  searching: boolean;
  /** In the order chosen. */
  selected: ForwardTarget[];
  note: string;
  sending: boolean;
  error: string | null;
}

export interface MessageActionsState {
  forward: ForwardState | null;
  /** The actions that run on single messages, by `busyKey`. */
  busy: string[];
}

/** A reducer of the open dialog; without one there is nothing to change. */
const ofForward =
  <Payload>(change: (forward: ForwardState, payload: Payload) => void) =>
  ({ forward }: MessageActionsState, { payload }: PayloadAction<Payload>): void => {
    if (forward) change(forward, payload);
  };

/** A slow answer must not overwrite that to a newer query. */
const isCurrent = (forward: ForwardState, query: string) => forward.query.trim() === query.trim();

const initialState = (): MessageActionsState => ({ forward: null, busy: [] });

export const messageActionsSlice = createSlice({
  name: 'messageActions',
  initialState,
  reducers: {
    forwardOpened(state, { payload: source }: PayloadAction<ForwardSource>) {
      const search = { query: '', results: [], searching: false };
      state.forward = { source, ...search, selected: [], note: '', sending: false, error: null };
    },
    forwardClosed(state) {
      state.forward = null;
    },
    forwardQueryChanged: ofForward<string>((forward, query) => {
      Object.assign(forward, { query, searching: true });
    }),
    forwardResultsLoaded: ofForward<{ query: string; results: ForwardTarget[] }>((forward, { query, results }) => {
      if (isCurrent(forward, query)) Object.assign(forward, { results, searching: false, error: null });
    }),
    forwardSearchFailed: ofForward<{ query: string; error: string | null }>((forward, { query, error }) => {
      if (isCurrent(forward, query)) Object.assign(forward, { searching: false, error });
    }),
    forwardTargetToggled: ofForward<ForwardTarget>((forward, target) => {
      const others = forward.selected.filter(({ roomId }) => roomId !== target.roomId);
      const isNew = others.length === forward.selected.length;
      const canAdd = others.length < FORWARD_TARGET_LIMIT && !target.blockedReason;
      forward.selected = isNew && canAdd ? [...others, target] : others;
      forward.error = null;
    }),
    forwardNoteChanged: ofForward<string>((forward, note) => {
      forward.note = note.slice(0, FORWARD_NOTE_LIMIT);
    }),
    forwardSendStarted: ofForward<void>((forward) => {
      Object.assign(forward, { sending: true, error: null });
    }),
    forwardSendFailed: ofForward<string>((forward, error) => {
      Object.assign(forward, { sending: false, error });
    }),
    busyStarted({ busy }, { payload: key }: PayloadAction<string>) {
      if (!busy.includes(key)) busy.push(key);
    },
    busyFinished(state, { payload: key }: PayloadAction<string>) {
      state.busy = state.busy.filter((other) => other !== key);
    },
  },
});

export const messageActionsReducer = messageActionsSlice.reducer;
export const messageActionsActions = messageActionsSlice.actions;
