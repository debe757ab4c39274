import type { AppThunk } from '../../../foundation/store/store';

interface SaveRequest {
  roomId: number | string;
  serverId: number | string;
  save: boolean;
}

/** Resolves to whether the server agreed. */
export const toggleSavedAsync =
  (_request: SaveRequest): AppThunk<Promise<boolean>> =>
  async () =>
    false;
