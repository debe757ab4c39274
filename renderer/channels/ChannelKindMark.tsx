import { Archive, Lock } from 'lucide-react';
import { translator } from '../foundation/text/translator';
import { RowMark } from '../people/rows/ChatRowMarks';

interface ChannelKindMarkProps {
  isPublic?: boolean;
  archived?: boolean;
  hasPhoto: boolean;
  /** True when the picture shows an emoji or initials instead of an icon. */
  hasTile: boolean;
}

/** Marks a private or archived channel, unless its picture already shows the lock or archive icon. */
export function ChannelKindMark({ isPublic = false, archived = false, hasPhoto, hasTile }: ChannelKindMarkProps) {
  if ((isPublic && !archived) || !(hasPhoto || hasTile)) return null;
  return archived ? (
    <RowMark icon={Archive} label={translator.__('chat_channel_archived')} />
  ) : (
    <RowMark icon={Lock} label={translator.__('chat_channel_private')} />
  );
}
