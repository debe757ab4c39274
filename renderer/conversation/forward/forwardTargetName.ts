/*
 * Builds the name to show for a chat: ` ops ` gives `#ops` for a channel, otherwise `ops`, and a
 * blank name gives a label.
 */
import { untitledRoomLabel } from '../../chats/wording/deletedRoomLabels';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import type { ForwardTarget } from './forwardState';

export function forwardTargetName({ name, kind }: Pick<ForwardTarget, 'name' | 'kind'>): string {
  const known = decodeBasicEntities(name).trim();
  if (!known) return untitledRoomLabel(kind);
  return kind === 'channel' ? `#${known}` : known;
}
