import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { Table } from '../../foundation/store/Table';

/** What lists and pickers show of a group or channel. */
export interface Team {
  /** The room. */
  id: number;
  creatorId: number;
  name: string;
  photo: string | null;
  hasDefaultImage: boolean;
  isMuted: boolean;
  muteEndTime: string | null;
  convSubType: string | null;
  totalActiveMembersCount: number;
  lastActiveAt: number | null;
  memberCount: number;
  isChatEnabled: boolean;
  iconProps: Record<string, unknown> | null;
  teamPage: string | null;
}

function storedTeams(): Table<Team> {
  try {
    return Table.of<Team>(JSON.parse(localStorage.getItem('teamById') ?? '{}') ?? {});
  } catch {
    return Table.empty();
  }
}

const slice = createSlice({
  name: 'teamData',
  initialState: () => ({ teamById: storedTeams() }),
  reducers: {
    addTeams: (state, { payload }: PayloadAction<{ teams: Readonly<Record<string, Team>> }>) => ({
      ...state,
      teamById: state.teamById.withAll(payload.teams),
    }),
    removeTeamRecord: (state, { payload }: PayloadAction<{ id: string | number }>) => ({
      ...state,
      teamById: state.teamById.without(payload.id),
    }),
  },
});

export const teamDataReducer = slice.reducer;
export const { addTeams, removeTeamRecord } = slice.actions;
