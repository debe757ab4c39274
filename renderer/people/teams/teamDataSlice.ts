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
  convSubType: string | null;
  totalActiveMembersCount: number;
  memberCount: number;
  isChatEnabled: boolean;
  iconProps: Record<string, unknown> | null;
}

export type TeamFields = Partial<Team> & Pick<Team, 'id'>;

/** The rooms that the last run left for this one. */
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
    addTeam: (state, { payload: team }: PayloadAction<TeamFields>) => ({
      ...state,
      teamById: state.teamById.with(team.id, team as Team),
    }),
    addTeams: (state, { payload }: PayloadAction<{ teams: Readonly<Record<string, Team>> }>) => ({
      ...state,
      teamById: state.teamById.withAll(payload.teams),
    }),
    removeTeamRecord: (state, { payload: { id } }: PayloadAction<{ id: string | number }>) => ({
      ...state,
      teamById: state.teamById.without(id),
    }),
    /** Lays fields over a record; there is nothing to lay them over in a room that nobody has met. */
    updateTeamData(state, { payload: fields }: PayloadAction<TeamFields>) {
      const known = state.teamById.get(fields.id);
      return known ? { ...state, teamById: state.teamById.with(fields.id, { ...known, ...fields }) } : state;
    },
  },
});

export const teamDataReducer = slice.reducer;
export const { addTeam, addTeams, removeTeamRecord, updateTeamData } = slice.actions;
