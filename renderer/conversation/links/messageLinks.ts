/*
 * Builds the URLs of rooms and messages, and copies them on request. A message's URL extends that
 * of its room, and the copying thunks read the domain from the store at the moment of the call. If
 * no URL can be built, they end silently, without a toast.
 */
import { selectDomain } from '../../auth/authSelectors';
import { urlScheme } from '../../foundation/identity/appIdentity';
import type { AppThunk } from '../../foundation/store/store';
import { copyWithToast } from '../../foundation/utils/copyWithToast';

interface MessageReference {
  roomId: number | null;
  serverId: number | null;
  permalink?: string | null;
}

export const roomLink = (domain: string, roomId: number) => `${urlScheme}://${domain}/apps/chat/rooms/${roomId}`;

/** Returns `permalink`, or else a URL made of the domain and the IDs. Null when one of these is missing. */
export function messagePermalink({ roomId, serverId, permalink }: MessageReference, domain: string): string | null {
  if (permalink) return permalink;
  // An ID of 0 counts as missing too.
  if (!domain || !roomId || !serverId) return null;
  return `${roomLink(domain, roomId)}?message=${serverId}#message-${serverId}`;
}

async function copyLink(link: string): Promise<void> {
  await copyWithToast(link, 'chat_link_copied');
}

export const copyMessageLinkAsync =
  (message: MessageReference): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const link = messagePermalink(message, selectDomain(getState()));
    if (link) await copyLink(link);
  };

export const copyRoomLinkAsync =
  (roomId: number): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const domain = selectDomain(getState());
    // `roomLink` would put NaN, a fraction or a negative number into the URL unchanged.
    if (domain && Number.isSafeInteger(roomId) && roomId > 0) await copyLink(roomLink(domain, roomId));
  };
