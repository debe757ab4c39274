/*
 * Draws the picture of a chat from what the Redux store knows about it. A channel without a photo
 * gets a channel avatar; everything else, including a chat ID that the store lacks, goes to the
 * profile image control.
 */
import { useSelector } from 'react-redux';
import { ChannelAvatar } from '../../../channels/ChannelAvatar';
import { ProfileImageContainer } from '../../../foundation/controls/ProfileImageContainer';
import type { RootState } from '../../../foundation/store/store';
import { isChannelChat } from '../../../server/chatAdapters/roomKinds';

interface ChatPictureProps {
  chatId: string;
  name: string;
  size: number;
}

export function ChatPicture({ chatId, name, size }: ChatPictureProps) {
  const chat = useSelector(({ chats }: RootState) => chats.byId.get(chatId));
  const photo = useSelector(({ peopleData, teamData }: RootState) => {
    // A default image counts as no photo, so a channel whose team has one still gets the channel
    // avatar.
    const shown = chat?.isGroupChat ? teamData.teamById.get(chat.teamId) : peopleData.peopleById.get(chat?.userId);
    return shown?.hasDefaultImage ? null : (shown?.photo ?? null);
  });
  // Only one leading "#" is dropped: "#news" becomes "news", and a lone "#" becomes empty, which
  // shows as "?" in the profile image.
  const plainName = name.replace(/^#/, '');
  if (chat && !photo && isChannelChat(chat)) {
    const { isPublic, archived, channelLook } = chat;
    return <ChannelAvatar isPublic={isPublic} archived={archived} look={channelLook} name={plainName} />;
  }
  return <ProfileImageContainer name={plainName || '?'} photo={photo} svgSize={size} />;
}
