import type { AppThunk } from '../../foundation/store/store';

interface CardDecision {
  roomId: number;
  serverId: number;
  cardId: number;
  verdict: string;
}

/** Resolves to whether the server agreed. */
export const decideCardAsync =
  (_decision: CardDecision): AppThunk<Promise<boolean>> =>
  async () =>
    false;
