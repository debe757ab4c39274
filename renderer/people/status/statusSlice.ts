import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { OwnStatus, PersonStatus } from '../../server/chatAdapters/records';

type LoadState = 'idle' | 'loading' | 'ready' | 'failed';

interface StatusState {
  own: OwnStatus | null;
  ownLoad: LoadState;
  dialog: { open: boolean; saving: boolean; error: string | null };
  /** True while a request to pause or resume notifications is running. */
  pausing: boolean;
  byUserId: Record<string, PersonStatus>;
  /** Time of the last request for each person's status, keyed by user ID. */
  askedAt: Record<string, number>;
  /** IDs of rooms whose notification level is being changed. */
  levelBusy: number[];
  /** True when the server reports changes of the user's own status. Otherwise, the client must poll. */
  ownStatusEvents: boolean;
}

const closedDialog = { open: false, saving: false, error: null };

const initialState: StatusState = {
  own: null,
  ownLoad: 'idle',
  dialog: closedDialog,
  pausing: false,
  byUserId: {},
  askedAt: {},
  levelBusy: [],
  ownStatusEvents: false,
};

const isOver = (end: number | null, at: number) => end !== null && end <= at;
const cleared = { emoji: null, text: null, expiresAt: null };

/** Removes the status text or the pause of notifications if its time is over. Null when nothing is left. */
function keepOrClearStatus(status: PersonStatus, at: number): PersonStatus | null {
  const isPauseOver = isOver(status.dndUntil ?? null, at);
  if (!isOver(status.expiresAt, at) && !isPauseOver) return status;
  const { dndUntil, ...others } = status;
  const kept = isPauseOver ? { ...others, dnd: false } : status;
  const shown = isOver(status.expiresAt, at) ? { ...kept, ...cleared } : kept;
  return shown.emoji || shown.text || shown.dnd || shown.outOfOffice ? shown : null;
}

function ownStatusAt(own: OwnStatus, at: number): OwnStatus {
  const shown = isOver(own.expiresAt, at) ? { ...own, ...cleared } : own;
  return shown.dnd && isOver(shown.dndUntil, at) ? { ...shown, dnd: false, dndUntil: null } : shown;
}

function takeOwn(state: StatusState, own: OwnStatus): void {
  state.own = own;
  state.ownLoad = 'ready';
}

const isSame = (one: PersonStatus | undefined, other: PersonStatus) =>
  one !== undefined &&
  one.dndUntil === other.dndUntil &&
  Object.entries(other).every(([field, value]) => one[field as keyof PersonStatus] === value);

/**
 * Stores a person's status. Keeps the same object if nothing has changed, so that the person's row is not rendered
 * again.
 */
function putStatus({ byUserId }: StatusState, userId: string | number, status: PersonStatus | null): void {
  if (!status) delete byUserId[userId];
  else if (!isSame(byUserId[userId], status)) byUserId[userId] = status;
}

const slice = createSlice({
  name: 'status',
  initialState,
  reducers: {
    ownStatusLoadStarted(state) {
      if (state.ownLoad !== 'ready') state.ownLoad = 'loading';
    },
    ownStatusLoaded: (state, { payload }: PayloadAction<OwnStatus>) => takeOwn(state, payload),
    ownStatusLoadFailed(state) {
      if (state.ownLoad !== 'ready') state.ownLoad = 'failed';
    },
    statusDialogOpened(state) {
      state.dialog = { ...closedDialog, open: true };
    },
    statusDialogClosed(state) {
      state.dialog = closedDialog;
    },
    statusSaveStarted({ dialog }) {
      Object.assign(dialog, { saving: true, error: null });
    },
    statusSaveFailed({ dialog }, { payload: error }: PayloadAction<string>) {
      Object.assign(dialog, { saving: false, error });
    },
    pauseStarted(state) {
      state.pausing = true;
    },
    pauseFinished(state, { payload }: PayloadAction<OwnStatus | null>) {
      state.pausing = false;
      if (payload) takeOwn(state, payload);
    },
    statusesAsked({ askedAt }, { payload: { ids, at } }: PayloadAction<{ ids: readonly number[]; at: number }>) {
      for (const id of ids) askedAt[id] = at;
    },
    statusesLoaded(
      state,
      { payload }: PayloadAction<{ ids: readonly number[]; statuses: readonly PersonStatus[]; at: number }>,
    ) {
      const told = new Map(payload.statuses.map((status) => [status.userId, status]));
      for (const id of payload.ids) {
        // Ignores the response if the person's status was requested again later.
        if ((state.askedAt[id] ?? 0) > payload.at) continue;
        const status = told.get(id);
        putStatus(state, id, status ? keepOrClearStatus(status, payload.at) : null);
      }
    },
    /**
     * Called when a request has failed, and also when its result is outdated. The next view then requests the statuses
     * of these people again.
     */
    statusesAskFailed({ askedAt }, { payload: { ids } }: PayloadAction<{ ids: readonly number[] }>) {
      for (const id of ids) delete askedAt[id];
    },
    statusesSwept(state, { payload: { now } }: PayloadAction<{ now: number }>) {
      if (state.own) state.own = ownStatusAt(state.own, now);
      for (const [id, status] of Object.entries(state.byUserId)) putStatus(state, id, keepOrClearStatus(status, now));
    },
    levelChangeStarted({ levelBusy }, { payload: roomId }: PayloadAction<number>) {
      if (!levelBusy.includes(roomId)) levelBusy.push(roomId);
    },
    levelChangeFinished(state, { payload: roomId }: PayloadAction<number>) {
      state.levelBusy = state.levelBusy.filter((each) => each !== roomId);
    },
    ownStatusEventsAvailable(state) {
      state.ownStatusEvents = true;
    },
  },
});

export const statusReducer = slice.reducer;
export const statusActions = slice.actions;
