import type { RootState } from '../../foundation/store/store';

type Id = string | number;

const isFilled = (value: unknown): value is Id =>
  typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');

function storedUserId(): string | null {
  try {
    return localStorage.getItem('CurrentUserId');
  } catch {
    return null;
  }
}

/** Returns the user ID that is part of the name of the recorder's push channel. */
export const recorderUserId = ({ auth }: RootState): Id | null =>
  [auth.currentUserId, auth.user?.id, storedUserId()].find(isFilled) ?? null;

export const recorderBusinessId = ({ auth }: RootState): Id | null =>
  [auth.user?.business_id, auth.conf.CommunityId].find(isFilled) ?? null;
