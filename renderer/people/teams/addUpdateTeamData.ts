import type { AppThunk } from '../../foundation/store/store';
import type { Team } from './teamDataSlice';

/** Lays what is known anew over a room's record. */
export const addUpdateTeamData =
  (_team: Partial<Team> & Pick<Team, 'id'>): AppThunk =>
  () => {};
