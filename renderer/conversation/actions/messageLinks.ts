/*
 * Every permalink here is null, and both copy actions resolve without dispatching anything or
 * writing to the clipboard, whatever message or room they get.
 */
import type { AppThunk } from '../../foundation/store/store';

export interface MessageReference {
  roomId: number | null;
  serverId: number | null;
  permalink?: string | null;
}

export const messagePermalink = (_message: MessageReference, _domain: string): string | null => null;
export const copyMessageLinkAsync =
  (_message: MessageReference): AppThunk<Promise<void>> =>
  async () => {};
export const copyRoomLinkAsync =
  (_roomId: number): AppThunk<Promise<void>> =>
  async () => {};
