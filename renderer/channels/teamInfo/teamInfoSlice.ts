import type { Reducer } from '@reduxjs/toolkit';

interface TeamInfoState {
  teamId: number | null;
  isGroup: boolean;
  userId: number | null;
  typeOfPanel: string | null;
}

const initialState: TeamInfoState = { teamId: null, isGroup: false, userId: null, typeOfPanel: null };

export const teamInfoReducer: Reducer<TeamInfoState> = (state = initialState) => state;

export const setTypeOfInfoPanel = (type: string) => ({ type: 'teamInfo/type', payload: type });

/** Whose members or files the panel shows: a room's, or those that the person shares with another one. */
export const setTeamInfoTeamId = (teamId: number | null, isGroup: boolean, userId: number | null) => ({
  type: 'teamInfo/room',
  payload: { teamId, isGroup, userId },
});
