/*
 * Neither thunk touches the store or a server: removing a preview resolves to false for every
 * message, and setting one ignores its arguments.
 */
import type { AppThunk } from '../../foundation/store/store';
import type { LinkPreview } from '../../server/chatAdapters/records';
import type { MessageAddress } from './markUnreadAsync';

export const removeLinkPreviewAsync =
  (_message: MessageAddress): AppThunk<Promise<boolean>> =>
  async () =>
    false;
export const setMessageLinkPreview =
  (_roomId: number, _serverId: number, _preview: LinkPreview | null): AppThunk =>
  () => {};
