/*
 * Lists the files attached to a message, each with a button that removes it. Items of type
 * 'filePathOther' are shown as a file card, and all others as an image tile, which falls back to
 * the same card when its thumbnail is an empty string. The list keeps no items itself: removals go
 * to the parent by id, and previews by object URL.
 */
import { X } from 'lucide-react';
import { type MouseEvent, useEffect, useRef } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { FileCard } from '../pieces/FileCard';
import styles from './AttachmentThumbnails.module.css';
import { useThumbnail } from './useThumbnail';

interface AttachmentThumbnailsProps {
  items: AttachmentItem[];
  testId?: string;
  onRemoveItem: (id: string) => void;
  onOpenPreview: (address: string) => void;
}

/** Leaves the focus in the message, so that Enter sends it after a click on an attachment. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

/** Shows a thumbnail of an attached image. A click opens the local file, so nothing is loaded from the server. */
function ImageTile({
  item,
  onOpenPreview,
}: { item: AttachmentItem } & Pick<AttachmentThumbnailsProps, 'onOpenPreview'>) {
  const thumbnail = useThumbnail(item.fileObj);
  const address = useRef<string>(undefined);
  // The parent receives the address and may load it at any time after the click, so it is revoked
  // only when the tile unmounts. Without this, the page would keep the file's data reachable.
  useEffect(() => () => URL.revokeObjectURL(address.current ?? ''), []);
  const open = () => {
    // Made on the first click and reused by later ones, so a tile holds at most one address to
    // revoke.
    address.current ??= URL.createObjectURL(item.fileObj);
    onOpenPreview(address.current);
  };
  // Only an empty string leads to the card. Any other falsy value, such as undefined, gives a
  // button without a picture.
  if (thumbnail === '') return <FileTile {...item} />;
  return (
    <button type="button" className={styles.picture} title={item.fileObj.name} onMouseDown={keepFocus} onClick={open}>
      {thumbnail && <img src={thumbnail} alt={item.fileObj.name} draggable={false} />}
    </button>
  );
}

function FileTile({ fileObj: { name, size } }: AttachmentItem) {
  return (
    <div className={styles.file} title={name}>
      <FileCard name={name} size={size} />
    </div>
  );
}

export function AttachmentThumbnails(props: AttachmentThumbnailsProps) {
  const { items, testId = 'sendbar-picked-files', onRemoveItem, onOpenPreview } = props;
  if (items.length === 0) return null;
  return (
    <ul className={styles.list} data-testid={testId}>
      {items.map((item) => (
        <li key={item.id} className={styles.tile}>
          {item.type === 'filePathOther' ? (
            <FileTile {...item} />
          ) : (
            <ImageTile item={item} onOpenPreview={onOpenPreview} />
          )}
          <button
            type="button"
            className={styles.remove}
            title={translator.__('remove_file')}
            aria-label={`${translator.__('remove_file')}: ${item.fileObj.name}`}
            onMouseDown={keepFocus}
            onClick={() => onRemoveItem(item.id)}
          >
            <Icon icon={X} size={12} strokeWidth={3} />
          </button>
        </li>
      ))}
    </ul>
  );
}
