/*
 * Keeps the latest pinned messages of each room, the open panel and the messages with a running
 * request. Loads replace a room's list, while single changes adjust it in place and mark it stale
 * when it can no longer be complete. The thunks read `stale` and `changes` to decide whether to
 * load again. The panel closes when another chat is selected or another side panel takes its
 * place.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { RootState } from '../../foundation/store/store';
import { canShowSidePanel } from '../../navigation/canShowSidePanel';
import { closesSidePanel, navigationSliceActions } from '../../navigation/navigationSlice';
import type { PinnedItem, ThreadMessage } from '../../server/chatAdapters/records';
import { countOr } from '../../server/chatAdapters/valueRules';

/** The latest pinned messages of a room. */
export interface RoomPins {
  status: 'idle' | 'loading' | 'ready' | 'failed';
  /** Most recently pinned first. */
  items: PinnedItem[];
  /** Number of all pinned messages, which may be more than `items` contains. */
  count: number;
  /** True when the list is outdated and must be loaded again. */
  stale: boolean;
  /**
   * Null after a failure means that the server gave no text, and the panel then shows its own.
   */
  error: string | null;
  /** Counts the changes to the list, to detect a change while the list is being loaded. */
  changes: number;
}

interface PinsState {
  byRoom: Record<string, RoomPins>;
  panel: { chatId: string; roomId: number } | null;
  /** Server IDs of messages that are being pinned or unpinned. */
  busy: number[];
}

interface PinChange {
  roomId: number;
  serverId: number;
  pinned: boolean;
  /**
   * Left out when the source doesn't contain the message, as with realtime events.
   */
  item?: PinnedItem | null;
  /**
   * The number from the server, unchecked. Without a usable one, the reducers work it out
   * themselves.
   */
  count?: unknown;
}

interface PinEdit extends Pick<ThreadMessage, 'message' | 'mentionTags'> {
  roomId: number;
  serverId: number;
  /** The text of the message on one line. */
  text: string;
}

const MAX_ITEMS = 25;

const initialState: PinsState = { byRoom: {}, panel: null, busy: [] };
/**
 * Shared by rooms without an entry, so selectors return the same object each time. Copies share
 * its `items` array too, so reducers must replace that array, not push into it.
 */
const NO_PINS: RoomPins = { status: 'idle', items: [], count: 0, stale: false, error: null, changes: 0 };

/**
 * Creates the entry on first use, so a change can be recorded for a room whose list was never
 * loaded.
 */
function pinsOf({ byRoom }: PinsState, roomId: number): RoomPins {
  byRoom[roomId] ??= { ...NO_PINS };
  return byRoom[roomId] as RoomPins;
}

function closePanel(state: PinsState): void {
  state.panel = null;
}

const slice = createSlice({
  name: 'pins',
  initialState,
  reducers: {
    roomPinsLoadStarted(state, { payload: roomId }: PayloadAction<number>) {
      const pins = pinsOf(state, roomId);
      // A list that already has items stays visible and 'ready' during a reload.
      if (pins.items.length === 0) pins.status = 'loading';
      pins.error = null;
    },
    roomPinsLoaded(state, { payload }: PayloadAction<{ roomId: number; items: PinnedItem[]; count?: unknown }>) {
      const { roomId, items, count } = payload;
      Object.assign(pinsOf(state, roomId), {
        status: 'ready',
        items: items.slice(0, MAX_ITEMS),
        count: countOr(count, items.length),
        stale: false,
        error: null,
      } satisfies Partial<RoomPins>);
    },
    roomPinsLoadFailed(state, { payload }: PayloadAction<{ roomId: number; error: string | null }>) {
      const pins = pinsOf(state, payload.roomId);
      // Earlier items remain usable after a failed reload. `stale` isn't cleared, so an outdated
      // list can still be loaded later.
      pins.status = pins.items.length > 0 ? 'ready' : 'failed';
      pins.error = payload.error;
    },
    pinChanged(state, { payload }: PayloadAction<PinChange>) {
      const { roomId, serverId, pinned, count } = payload;
      const pins = pinsOf(state, roomId);
      const listed = pins.items.find((each) => each.serverId === serverId);
      const others = pins.items.filter((each) => each !== listed);
      const item = payload.item ?? listed;
      // Raised even if the list ends up the same, because a load that is under way compares this
      // number before and after its request.
      pins.changes += 1;
      // Pinning a listed message again moves it to the front without a duplicate.
      pins.items = pinned && item ? [item, ...others].slice(0, MAX_ITEMS) : others;
      if (pinned && !item) pins.stale = true;
      // With 4 pins and no number from the server, a new pin gives 5, a listed one pinned again
      // stays at 4, and an unpin gives 3.
      const step = pinned ? Number(!listed) : -1;
      pins.count = countOr(count, Math.max(pins.count + step, 0));
      // After a message was unpinned, the list may have space for an older one, and must then be loaded again.
      if (pins.items.length < Math.min(pins.count, MAX_ITEMS)) pins.stale = true;
      // With no pins left, the empty list is complete, so it needs no load. A load under way keeps
      // its status until it ends.
      if (pins.count > 0) return;
      pins.items = [];
      pins.stale = false;
      if (pins.status !== 'loading') pins.status = 'ready';
    },
    pinEdited(state, { payload }: PayloadAction<PinEdit>) {
      const { roomId, serverId, text, ...edited } = payload;
      const item = state.byRoom[roomId]?.items.find((each) => each.serverId === serverId);
      // The item keeps its place, as an edit doesn't change when a message was pinned.
      if (item) Object.assign(item, { text, message: { ...item.message, ...edited, isEdited: true } });
    },
    allRoomPinsStale({ byRoom }) {
      // The items stay visible until a load replaces them and clears the flag.
      for (const pins of Object.values(byRoom)) pins.stale = true;
    },
    panelOpened(state, { payload }: PayloadAction<{ chatId: string; roomId: number }>) {
      state.panel = payload;
    },
    panelClosed: closePanel,
    busyStarted(state, { payload }: PayloadAction<number>) {
      if (!state.busy.includes(payload)) state.busy.push(payload);
    },
    busyFinished(state, { payload }: PayloadAction<number>) {
      state.busy = state.busy.filter((serverId) => serverId !== payload);
    },
    /** Called when the user is no longer a member of the room. */
    roomForgotten(state, { payload: roomId }: PayloadAction<number>) {
      delete state.byRoom[roomId];
      if (state.panel?.roomId === roomId) state.panel = null;
    },
  },
  extraReducers: (builder) =>
    builder
      .addCase(navigationSliceActions.selectChat, (state, { payload }) => {
        // Selecting the chat that the panel belongs to leaves it open.
        if (state.panel?.chatId !== payload) state.panel = null;
      })
      .addMatcher(closesSidePanel('pins/panelOpened'), closePanel),
});

export const pinsReducer = slice.reducer;
export const pinsActions = slice.actions;

export const selectPinsPanel = ({ pins }: RootState): PinsState['panel'] => pins.panel;
export const selectRoomPins = ({ pins }: RootState, roomId: number | null | undefined): RoomPins =>
  pins.byRoom[roomId ?? ''] ?? NO_PINS;
/**
 * An open panel can still be hidden, so both conditions are needed.
 */
export const isPinsPanelVisible = (state: RootState): boolean =>
  state.pins.panel !== null && canShowSidePanel(state, state.pins.panel.chatId);
