/*
 * Holds the state behind the scheduled messages panel: a list for each room, the open panel, one
 * edit, and the busy marks and errors of single messages. A load replaces a room's whole list,
 * while scheduledUpserted and scheduledRemoved patch one message in between. An edit runs from
 * editStarted through editChanged and editSaving to editFailed, which keeps the text, or
 * editClosed. Edits and row errors are tied to message IDs, so the reducers that drop messages
 * also clear what belonged to them.
 */
import { type Action, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { closesSidePanel, navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { isScheduledMessagePending } from '../../server/chatAdapters/messageExtras';
import type { ScheduledMessage } from '../../server/chatAdapters/records';

/**
 * Applied when a whole list is loaded. An upsert does not cut the list, so 100 messages and a new
 * one give 101 until the next load.
 */
const MAX_SHOWN = 100;

export interface ScheduledRoom {
  status: 'idle' | 'loading' | 'ready' | 'failed';
  /** Messages that have not been sent yet, the earliest first. */
  items: ScheduledMessage[];
  hasMore: boolean;
  /**
   * Can be set while the status is 'ready', when a reload has failed but earlier messages are
   * still listed.
   */
  error: string | null;
}

export interface ScheduledEdit {
  id: number;
  roomId: number | null;
  /** The edited text, in which mentions look like @[Ana](mention:7). */
  text: string;
  /** The edited time in the user's time zone, for example 2024-06-03T08:00. */
  sendAtLocal: string;
  /**
   * The text and time that the server had when the editor was opened, to find out which of them the user has changed.
   */
  before: Pick<ScheduledEdit, 'text' | 'sendAtLocal'>;
  saving: boolean;
  error: string | null;
}

interface ScheduledState {
  byRoom: Record<string, ScheduledRoom>;
  panel: { chatId: string; roomId: number } | null;
  /** IDs of the messages that are being sent or cancelled. */
  busy: number[];
  /**
   * Keyed by message ID, not by room. Object keys are strings, hence the Number(id) when they are
   * compared with listed IDs.
   */
  rowErrors: Record<string, string>;
  editing: ScheduledEdit | null;
}

const initialState: ScheduledState = {
  byRoom: {},
  panel: null,
  busy: [],
  rowErrors: {},
  editing: null,
};

type RoomId = number | string;

function roomOf({ byRoom }: ScheduledState, roomId: RoomId): ScheduledRoom {
  // Stores the entry on first use, so that what a reducer changes on the returned room ends up in
  // the state.
  byRoom[roomId] ??= { status: 'idle', items: [], hasMore: false, error: null };
  return byRoom[roomId];
}

/**
 * The filter makes a new array, so sorting leaves the payload untouched. A missing time counts as
 * 0 and comes first, and equal times go by ID: IDs 9, 4 and 7 with times 500, null and 500 become
 * 4, 7, 9.
 */
const inOrder = (items: readonly ScheduledMessage[]) =>
  items
    .filter(isScheduledMessagePending)
    .sort((one, other) => (one.sendAt ?? 0) - (other.sendAt ?? 0) || one.id - other.id);

/**
 * Drops the open edit too, but leaves busy marks and row errors, since a request can outlast the
 * panel.
 */
function closePanel(state: ScheduledState): void {
  state.panel = null;
  state.editing = null;
}

const slice = createSlice({
  name: 'scheduled',
  initialState,
  reducers: {
    roomScheduledLoadStarted: (state, { payload: roomId }: PayloadAction<RoomId>) => {
      const room = roomOf(state, roomId);
      // A room that is ready stays so during a reload, which keeps its status from falling back to
      // 'loading'.
      if (room.status !== 'ready') room.status = 'loading';
      room.error = null;
    },
    roomScheduledLoaded: (
      state,
      { payload }: PayloadAction<{ roomId: RoomId; items: readonly ScheduledMessage[]; hasMore?: unknown }>,
    ) => {
      state.byRoom[payload.roomId] = {
        status: 'ready',
        items: inOrder(payload.items).slice(0, MAX_SHOWN),
        hasMore: payload.hasMore === true,
        error: null,
      };
      // Collects the IDs of all rooms, because looking only at the loaded room would delete the
      // errors and the edit of messages in others.
      const listed = new Set(Object.values(state.byRoom).flatMap(({ items }) => items.map(({ id }) => id)));
      for (const id of Object.keys(state.rowErrors)) if (!listed.has(Number(id))) delete state.rowErrors[id];
      if (state.editing && !listed.has(state.editing.id)) state.editing = null;
    },
    roomScheduledLoadFailed: (
      state,
      { payload: { roomId, error } }: PayloadAction<{ roomId: RoomId; error: string | null }>,
    ) => {
      const room = roomOf(state, roomId);
      room.status = room.items.length > 0 ? 'ready' : 'failed';
      room.error = error;
    },
    scheduledUpserted: (
      state,
      { payload: { roomId, item } }: PayloadAction<{ roomId: RoomId; item: ScheduledMessage }>,
    ) => {
      const room = roomOf(state, roomId);
      // Removing the old copy first keeps each ID unique and lets a changed time move the message.
      // An item that is no longer pending is filtered out, so an upsert can also shorten the list.
      room.items = inOrder([...room.items.filter(({ id }) => id !== item.id), item]);
      if (room.status === 'idle') room.status = 'ready';
      if (!isScheduledMessagePending(item) && state.editing?.id === item.id) state.editing = null;
    },
    scheduledRemoved: (state, { payload: { roomId, id } }: PayloadAction<{ roomId: RoomId; id: number }>) => {
      const room = roomOf(state, roomId);
      room.items = room.items.filter((item) => item.id !== id);
      delete state.rowErrors[id];
      if (state.editing?.id === id) state.editing = null;
    },
    panelOpened: (state, { payload }: PayloadAction<{ chatId: string; roomId: number }>) => {
      state.panel = payload;
    },
    panelClosed: closePanel,
    busyStarted: (state, { payload: id }: PayloadAction<number>) => {
      if (!state.busy.includes(id)) state.busy.push(id);
      delete state.rowErrors[id];
    },
    busyFinished: (state, { payload: { id, error } }: PayloadAction<{ id: number; error?: string | null }>) => {
      state.busy = state.busy.filter((each) => each !== id);
      if (error) state.rowErrors[id] = error;
    },
    editStarted: (state, { payload }: PayloadAction<Omit<ScheduledEdit, 'saving' | 'error'>>) => {
      state.editing = { ...payload, saving: false, error: null };
    },
    editChanged: (
      { editing },
      { payload: { text, sendAtLocal } }: PayloadAction<Partial<Pick<ScheduledEdit, 'text' | 'sendAtLocal'>>>,
    ) => {
      if (!editing) return;
      // Compared with undefined, so that a text the user has emptied is stored as well.
      if (text !== undefined) editing.text = text;
      if (sendAtLocal !== undefined) editing.sendAtLocal = sendAtLocal;
      editing.error = null;
    },
    editSaving: ({ editing }) => {
      if (editing) Object.assign(editing, { saving: true, error: null });
    },
    editFailed: ({ editing }, { payload: error }: PayloadAction<string>) => {
      if (editing) Object.assign(editing, { saving: false, error });
    },
    editClosed: (state) => {
      state.editing = null;
    },
  },
  extraReducers: (builder) => {
    builder.addCase(navigation.selectChat, (state, { payload: chatId }) => {
      if (state.panel && state.panel.chatId !== chatId) closePanel(state);
    });
    builder.addMatcher(closesSidePanel('scheduled/panelOpened'), (state, action) => {
      // Read before closePanel sets it to null, so that it can be put back below.
      const { editing } = state;
      closePanel(state);
      // In a narrow window, the app itself closes the panel to show the conversation. The edit is kept, so that the
      // user can continue later.
      if (navigation.closeSidePanels.match(action)) state.editing = editing;
    });
    builder.addMatcher(
      (action: Action): action is PayloadAction<RoomId> => action.type === 'chatViews/roomLeftViews',
      (state, { payload: roomId }) => {
        delete state.byRoom[roomId];
        // Compared as strings because the action may carry '12' where the panel has 12.
        if (String(state.panel?.roomId) === String(roomId)) closePanel(state);
      },
    );
  },
});

export const scheduledReducer = slice.reducer;
export const {
  roomScheduledLoadStarted,
  roomScheduledLoaded,
  roomScheduledLoadFailed,
  scheduledUpserted,
  scheduledRemoved,
  panelOpened,
  panelClosed,
  busyStarted,
  busyFinished,
  editStarted,
  editChanged,
  editSaving,
  editFailed,
  editClosed,
} = slice.actions;
