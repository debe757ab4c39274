import { memo, useId } from 'react';
import { translator } from '../../../foundation/text/translator';
import type { SavedRow } from '../../../server/chatAdapters/records';
import { useRoomName } from '../../store/chatDisplayName';
import { roomLabel } from '../../wording/threadLabels';
import { MentionText } from '../shared/MentionText';
import { PersonPicture } from '../shared/PersonPicture';
import { RowAction } from '../shared/RowAction';
import { ViewRow } from '../shared/ViewRow';

export const savedRowWords = (text: string, hasAttachments: boolean): string =>
  text || (hasAttachments ? translator.__('chat_sent_an_attachment') : '');

interface SavedMessageRowProps {
  row: SavedRow;
  isBusy: boolean;
  onOpen: (row: SavedRow) => void;
  onRemove: (row: SavedRow) => void;
}

export const SavedMessageRow = memo(function SavedMessageRow({ row, isBusy, onOpen, onRemove }: SavedMessageRowProps) {
  const { available, authorName, authorPhoto, text, hasAttachments } = row;
  const id = useId();
  const conversation = useRoomName(row.roomId, roomLabel(row));
  return (
    <ViewRow
      id={id}
      picture={<PersonPicture name={authorName} photo={authorPhoto} />}
      name={available ? authorName : undefined}
      meta={available ? conversation : translator.__('chat_saved_unavailable')}
      isLeaving={isBusy}
      onOpen={available ? () => onOpen(row) : undefined}
      actions={
        <RowAction disabled={isBusy} aria-describedby={id} onClick={() => onRemove(row)}>
          {translator.__('chat_remove')}
        </RowAction>
      }
    >
      {available && <MentionText text={savedRowWords(text, hasAttachments)} />}
    </ViewRow>
  );
});
