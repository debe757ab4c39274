import { Archive, Lock } from 'lucide-react';
import { translator } from '../foundation/text/translator';
import { RowMark } from '../people/rows/ChatRowMarks';

interface ChannelKindMarkProps {
  isPublic?: boolean;
  archived?: boolean;
  hasPhoto: boolean;
  /** The channel's picture is a tile of its own look. */
  hasTile: boolean;
}

/** Says beside a channel's name what its picture doesn't say. */
export function ChannelKindMark({ isPublic = false, archived = false, hasPhoto, hasTile }: ChannelKindMarkProps) {
  if ((isPublic && !archived) || !(hasPhoto || hasTile)) return null;
  return archived ? (
    <RowMark icon={Archive} label={translator.__('chat_channel_archived')} />
  ) : (
    <RowMark icon={Lock} label={translator.__('chat_channel_private')} />
  );
}
