/*
 * Draws the chat's picture for a target with a chat but no `avatarName`, and a profile image
 * otherwise.
 */
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { ChatPicture } from '../views/shared/ChatPicture';
import type { SendTarget } from './switcherTargets';

const PICTURE = 36;

export function TargetPicture({ target }: { target: SendTarget }) {
  const { chatId, name, avatarName, photo } = target;
  if (chatId && !avatarName) return <ChatPicture chatId={chatId} name={name} size={PICTURE} />;
  // A "#" alone leaves no name, so "?" is used.
  return <ProfileImageContainer name={avatarName || name.replace(/^#/, '') || '?'} photo={photo} svgSize={PICTURE} />;
}
