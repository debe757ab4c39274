import type { AppThunk } from '../../foundation/store/store';

/** What a realtime event tells of a person. */
export interface RealtimePersonFields {
  id: string | number;
  userName?: string | null;
  userImage?: string | null;
  presence_id?: number | null;
  customStatus?: string | null;
  custom_status_timeout?: string | number | null;
  customStatusData?: unknown;
  lastActiveAt?: string | number | null;
  isShowPresenceNotification?: boolean;
  originalProfilePhoto?: string | null;
}

export const updatePeopleData =
  (_fields: RealtimePersonFields): AppThunk =>
  () => {};
