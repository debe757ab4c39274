/*
 * Adds a team whose ID is unknown, and compares a known one with its stored record first, so that
 * identical data causes no store update.
 */
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { addTeam, type Team, type TeamFields, updateTeamData } from './teamDataSlice';

const shown = ['name', 'photo', 'isMuted', 'hasDefaultImage'] as const;
/**
 * Compared only if the new data has them. Otherwise, data without `memberCount` would look like a
 * change from 5 to undefined.
 */
const counted = ['isChatEnabled', 'memberCount', 'totalActiveMembersCount'] as const;

const hasChanged = (old: Team, team: TeamFields): boolean =>
  shown.some((field) => old[field] !== team[field]) ||
  counted.some((field) => field in team && old[field] !== team[field]);

/** Adds a room's record or updates it. Does nothing when no displayed field has changed. */
export const addUpdateTeamData =
  (team: TeamFields): AppThunk =>
  (dispatch, getState) => {
    try {
      const old = getState().teamData.teamById.get(team.id);
      if (!old) dispatch(addTeam(team));
      else if (hasChanged(old, team)) dispatch(updateTeamData(team));
    } catch (failure) {
      log.error('[Team Action] updateTeamData', (failure as Error).stack);
    }
  };
