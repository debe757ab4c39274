import type { AppThunk } from '../../foundation/store/store';

type Room = string | number | null | undefined;

/** Reads a room of the list again. */
export const refreshRoom =
  (_roomId: Room, _withMentions = false): AppThunk<Promise<void>> =>
  async () => {};

export const rereadRoomListFields =
  (_roomId: Room, _wanted: { important?: boolean; lastTime?: boolean }): AppThunk<Promise<void>> =>
  async () => {};

export const refreshMentionsAndRoom =
  (_roomId: Room): AppThunk =>
  () => {};
