/*
 * Removes a link preview on the server first and then in the store. The request and the store
 * update form one `run` callback, which `runMessageAction` executes under a name and a log tag,
 * and whose outcome it turns into the returned boolean.
 */
import type { AppThunk } from '../../foundation/store/store';
import { patchMessage } from '../../realtime/messages/messageChanges';
import type { LinkPreview } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { type MessageAddress, runMessageAction } from './runMessageAction';

const setMessageLinkPreview = (roomId: number, serverId: number, linkPreview: LinkPreview | null) =>
  patchMessage(roomId, serverId, { linkPreview });

/** Removes the link preview of a message for everyone. */
export const removeLinkPreviewAsync =
  (message: MessageAddress): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { roomId, serverId } = message;
    const run = async (stillSignedIn: () => boolean) => {
      await chatService.removeLinkPreview(getState().auth.sessionId, roomId, serverId);
      // Reached only if the request succeeded, so after a rejection the preview is still there and
      // nothing has to be restored.
      if (stillSignedIn()) dispatch(setMessageLinkPreview(roomId, serverId, null));
    };
    return dispatch(
      runMessageAction(message, { name: 'remove_link_preview', tag: '[messageActions/link-preview]', run }),
    );
  };
