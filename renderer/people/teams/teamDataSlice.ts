/*
 * Keeps the records of groups and channels in the Redux store as a table by ID, next to a separate
 * list of IDs and the flags of the paged loading. The table and the list both start from
 * localStorage, so there can be rooms to show before the server answers. The reducers only change
 * the state in memory and don't write to localStorage. Adding a record leaves the list of IDs
 * alone, whereas removing one takes it out of both.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { Table } from '../../foundation/store/Table';

/** The data of a group or channel that lists and pickers show. */
export interface Team {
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

export type TeamFields = Partial<Team> & Pick<Team, 'id'>;

/** Number of rooms on a page of the list. The first page is saved and shown at the next start. */
export const TEAMS_PAGE = 30;

/**
 * Returns the fallback for a missing key, for a stored `null` and for text that isn't valid JSON.
 */
function stored<Value>(key: string, fallback: Value): Value {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null') ?? fallback;
  } catch {
    return fallback;
  }
}

export const storedTeams = () => stored<Record<string, Team>>('teamById', {});

const slice = createSlice({
  name: 'teamData',
  // As a function, this reads localStorage when the reducer first runs without a state, not when
  // the module loads.
  initialState: () => ({
    teamById: Table.of<Team>(storedTeams()),
    teamIds: stored<number[]>('teamIds', []),
    inProgress: false,
    isDirty: true,
    stopPagination: false,
  }),
  reducers: {
    addTeam: (state, { payload: team }: PayloadAction<TeamFields>) => ({
      ...state,
      teamById: state.teamById.with(team.id, team as Team),
    }),
    addTeams: (state, { payload }: PayloadAction<{ teams: Readonly<Record<string, Team>> }>) => ({
      ...state,
      teamById: state.teamById.withAll(payload.teams),
    }),
    // The ID may be text or a number, so both sides are compared as strings: '5' also removes 5
    // from the list.
    removeTeamRecord: (state, { payload: { id } }: PayloadAction<{ id: string | number }>) => ({
      ...state,
      teamById: state.teamById.without(id),
      teamIds: state.teamIds.filter((each) => String(each) !== String(id)),
    }),
    /** Updates some fields of a record. Does nothing for an unknown room. */
    updateTeamData(state, { payload: fields }: PayloadAction<TeamFields>) {
      // Fields in the payload replace the known ones, and the others stay as they are.
      const known = state.teamById.get(fields.id);
      return known ? { ...state, teamById: state.teamById.with(fields.id, { ...known, ...fields }) } : state;
    },
    setTeamIds: (state, { payload: teamIds }: PayloadAction<number[]>) => ({ ...state, teamIds }),
    setProgress: (state, { payload: inProgress }: PayloadAction<boolean>) => ({ ...state, inProgress }),
    setIsDirty: (state, { payload: isDirty }: PayloadAction<boolean>) => ({ ...state, isDirty }),
    setStopPagination: (state, { payload: stopPagination }: PayloadAction<boolean>) => ({ ...state, stopPagination }),
  },
});

export const teamDataReducer = slice.reducer;
export const {
  addTeam,
  addTeams,
  removeTeamRecord,
  updateTeamData,
  setTeamIds,
  setProgress,
  setIsDirty,
  setStopPagination,
} = slice.actions;
