/*
 * Shows uploads and finished attachments as one list of chips. Both kinds are turned into the same
 * chip properties and collected in a map, where a shared key joins an upload to the attachment it
 * becomes. A ref remembers the order of the keys between renders. Each chip makes its own preview
 * address from the local file and falls back to a file icon when there is none.
 */
import { FileText, TriangleAlert, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { translator } from '../../foundation/text/translator';
import { formatFileSize } from '../../foundation/utils/fileSizes';
import type { AskAiAttachment, AskAiUpload } from '../records/askAiRecords';
import styles from './AskAiComposer.module.css';

const IMAGE_TYPE = /^image\/(?:png|jpeg|webp|gif)$/i;
const IMAGE_NAME = /\.(?:png|jpe?g|webp|gif)$/i;
/**
 * The name is only consulted when the file has no type. A file 'a.png' with type 'text/plain' is
 * therefore not an image.
 */
const isImage = ({ type, name }: File) => (type ? IMAGE_TYPE.test(type) : IMAGE_NAME.test(name));

/** Returns an address for the preview of an image file. The address is released when the preview is removed. */
function useImageAddress(file: File | undefined): string | null {
  const [address, setAddress] = useState<string | null>(null);
  useEffect(() => {
    if (!file || !isImage(file)) return;
    const made = URL.createObjectURL(file);
    setAddress(made);
    // An object address keeps the file's data reachable until it is revoked, so each one made here
    // is released when the file changes or the chip goes away.
    return () => {
      URL.revokeObjectURL(made);
      setAddress(null);
    };
  }, [file]);
  return address;
}

interface AskAiAttachmentChipProps {
  name: string;
  file?: File;
  type: string;
  size?: number;
  status: 'ready' | AskAiUpload['status'];
  onRemove: () => void;
  /**
   * Given for uploads only; a finished attachment has nothing to retry.
   */
  onRetry?: () => void;
}

function AskAiAttachmentChip(props: AskAiAttachmentChipProps) {
  const { name, file, type, size, status, onRemove, onRetry } = props;
  const address = useImageAddress(file);
  const [isBroken, setBroken] = useState(false);
  const [isLarge, setLarge] = useState(false);
  const extension = /\.([a-z0-9]+)$/i.exec(name)?.[1]?.toUpperCase();
  // 'scan.pdf' gives 'PDF' followed by the size. Without an extension the type is used, and empty
  // or missing parts are dropped together with their separator.
  const detail = [extension ?? type, size !== undefined && formatFileSize(size, 1)].filter(Boolean).join(' · ');
  const removeLabel = translator.__('ask_ai_attachment_remove');
  // The name is put into the label by a function, because a plain replacement string would treat
  // characters such as '$&' in a file name as a pattern. The retry button needs the local file, so
  // a failed upload without one can only be removed.
  return (
    <li className={styles.file}>
      {address && !isBroken ? (
        <button
          type="button"
          className={styles.thumbnail}
          aria-label={translator.__('ask_ai_attachment_preview').replace('{name}', () => name)}
          onClick={() => setLarge(true)}
        >
          <img src={address} alt="" onError={() => setBroken(true)} />
        </button>
      ) : (
        <Icon icon={FileText} size={24} strokeWidth={1.5} className={styles.fileIcon} />
      )}
      <div className={styles.fileText}>
        <span title={name}>{name}</span>
        <small>{detail}</small>
        {isBroken && <small>{translator.__('ask_ai_attachment_preview_unavailable')}</small>}
        {status === 'uploading' && (
          <small>
            <Spinner size={12} /> {translator.__('ask_ai_uploading')}
          </small>
        )}
        {status === 'failed' && (
          <small className={styles.failed}>
            <Icon icon={TriangleAlert} size={12} /> {translator.__('ask_ai_upload_failed')}{' '}
            {file && (
              <button type="button" className={controls.link} onClick={onRetry}>
                {translator.__('ask_ai_retry')}
              </button>
            )}
          </small>
        )}
      </div>
      <button
        type="button"
        className={`${controls.iconButton} ${controls.small}`}
        aria-label={`${removeLabel}: ${name}`}
        title={removeLabel}
        onClick={onRemove}
      >
        <Icon icon={X} size={14} />
      </button>
      <Dialog opened={isLarge} onClose={() => setLarge(false)} size="xl" centered title={name}>
        {address && <img src={address} alt={name} className={styles.largePicture} />}
        <small>{detail}</small>
      </Dialog>
    </li>
  );
}

interface AskAiAttachmentChipsProps {
  attachments: readonly AskAiAttachment[];
  uploads: readonly AskAiUpload[];
  fileFor: (key: object | undefined) => File | undefined;
  onRemoveAttachment: (signedId: string) => void;
  onRemoveUpload: (id: string) => void;
  onRetryUpload: (id: string) => void;
}

/**
 * Returns the key of an attachment for React. The key stays the same after the upload, so that the attachment keeps its
 * position in the list.
 */
const keyOf = (key: object | undefined, other: string): string => (key as { id?: string } | undefined)?.id ?? other;

export function AskAiAttachmentChips(props: AskAiAttachmentChipsProps) {
  const { attachments, uploads, fileFor, onRemoveAttachment, onRemoveUpload, onRetryUpload } = props;
  // Keys in the order in which the chips were first shown.
  const seen = useRef<string[]>([]);
  const chips = new Map<string, AskAiAttachmentChipProps>();
  for (const { id, fileKey, filename, status } of uploads) {
    const file = fileFor(fileKey);
    chips.set(keyOf(fileKey, id), {
      name: filename,
      file,
      type: file?.type ?? '',
      size: file?.size,
      status,
      onRemove: () => onRemoveUpload(id),
      onRetry: () => onRetryUpload(id),
    });
  }
  // Runs after the uploads, so if both lists briefly hold the same key, the finished attachment
  // replaces the upload.
  for (const { signed_id: id, filename, content_type: type, byte_size: bytes, previewKey } of attachments) {
    const file = fileFor(previewKey);
    // Values of the local file come first. The type uses `||` because a file's type can be an
    // empty string, while the size uses `??` so that 0 bytes stays 0.
    chips.set(keyOf(previewKey, id), {
      name: filename,
      file,
      type: file?.type || type,
      size: file?.size ?? bytes,
      status: 'ready',
      onRemove: () => onRemoveAttachment(id),
    });
  }
  // Known keys keep their place and new ones go to the end. With a, b, c shown and only b still
  // uploading, the map yields b, a, c, but the list stays a, b, c.
  const kept = seen.current.filter((key) => chips.has(key));
  seen.current = [...kept, ...[...chips.keys()].filter((key) => !kept.includes(key))];
  // Comes after the order was updated, so an emptied list also forgets its old keys.
  if (chips.size === 0) return null;
  return (
    <ul className={styles.files} aria-label={translator.__('ask_ai_uploads')}>
      {seen.current.map((key) => {
        const chip = chips.get(key);
        return chip && <AskAiAttachmentChip key={key} {...chip} />;
      })}
    </ul>
  );
}
