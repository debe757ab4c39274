import type { AppThunk } from '../../foundation/store/store';
import type { Payload } from '../../server/chatAdapters/valueRules';

type RoomHandler = (payload: Payload) => AppThunk;

export const roomDeleted: RoomHandler = () => () => {};
export const roomRestored: RoomHandler = () => () => {};
export const roomPolicyChanged: RoomHandler = () => () => {};
export const roomUpdated: RoomHandler = () => () => {};
export const threadsChanged: RoomHandler = () => () => {};
