/*
 * Keeps the user's groups in the order in which they are shown, together with the state of the one
 * dialog that changes them. A dialog is opened, switches to saving, and is then closed or marked
 * as failed, from where it can be saved again. Changes to a group or dialog that no longer exists
 * have no effect, so late replies do no harm.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { clamp } from '../../../common/clamp';
import type { RootState } from '../../foundation/store/store';

export const ROOM_GROUP_NAME_MAX = 50;

/** A folder in the chat list, which the user has created for some of their conversations. */
export interface RoomGroup {
  id: number;
  name: string;
  collapsed: boolean;
}

type Progress = { saving: boolean; error: string | null };
export type RoomGroupDialogState =
  | ({ mode: 'create'; moveChatId: string | null } & Progress)
  | ({ mode: 'rename' | 'delete'; groupId: number } & Progress);

type Opened = { mode: 'create'; moveChatId?: string | null } | { mode: 'rename' | 'delete'; groupId: number };

/**
 * `loaded` distinguishes a user without groups from a list that hasn't arrived yet.
 */
const initialState = {
  groups: [] as RoomGroup[],
  loaded: false,
  dialog: null as RoomGroupDialogState | null,
};

const slice = createSlice({
  name: 'roomGroups',
  initialState,
  reducers: {
    roomGroupsLoaded(state, { payload }: PayloadAction<RoomGroup[]>) {
      state.groups = payload;
      state.loaded = true;
    },
    roomGroupAdded({ groups }, { payload }: PayloadAction<RoomGroup>) {
      // Keeps the existing entry if a loaded list has already brought the group.
      if (!groups.some(({ id }) => id === payload.id)) groups.push(payload);
    },
    roomGroupChanged({ groups }, { payload }: PayloadAction<Partial<RoomGroup> & Pick<RoomGroup, 'id'>>) {
      const group = groups.find(({ id }) => id === payload.id);
      // Copies just the fields in the payload, so a rename leaves `collapsed` as it is.
      if (group) Object.assign(group, payload);
    },
    roomGroupRemoved(state, { payload }: PayloadAction<number>) {
      state.groups = state.groups.filter(({ id }) => id !== payload);
    },
    roomGroupMoved({ groups }, { payload }: PayloadAction<{ id: number; position: number }>) {
      const from = groups.findIndex(({ id }) => id === payload.id);
      const [group] = from < 0 ? [] : groups.splice(from, 1);
      // The position applies to the list without the moved group. Moving the first of Work, Fun,
      // Old to 1 inserts it into Fun, Old at 1, which gives Fun, Work, Old.
      if (group) groups.splice(clamp(payload.position, 0, groups.length), 0, group);
    },
    roomGroupDialogOpened(state, { payload }: PayloadAction<Opened>) {
      // A newly opened dialog replaces the previous one and starts without its error.
      const progress = { saving: false, error: null };
      state.dialog =
        payload.mode === 'create'
          ? { mode: 'create', moveChatId: payload.moveChatId ?? null, ...progress }
          : { mode: payload.mode, groupId: payload.groupId, ...progress };
    },
    roomGroupDialogSaving({ dialog }) {
      if (dialog) Object.assign(dialog, { saving: true, error: null });
    },
    roomGroupDialogFailed({ dialog }, { payload }: PayloadAction<string>) {
      if (dialog) Object.assign(dialog, { saving: false, error: payload });
    },
    roomGroupDialogClosed(state) {
      state.dialog = null;
    },
  },
});

export const roomGroupsReducer = slice.reducer;
export const roomGroupsActions = slice.actions;

export const selectRoomGroups = (state: RootState): readonly RoomGroup[] => state.roomGroups.groups;
