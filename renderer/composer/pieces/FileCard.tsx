import { Progress } from '@mantine/core';
import type { ReactNode } from 'react';
import { formatWhen } from '../../foundation/dates/formatWhen';
import { formatFileSize } from '../../foundation/utils/fileSizes';
import { getFileExtension, getFileTypeImage } from '../../foundation/utils/fileTypes';
import styles from './FileCard.module.css';

interface FileCardProps {
  name: string;
  size?: number;
  /** A link to the file. Shown in place of an unknown size. */
  mlink?: string;
  /** Name of the user who uploaded the file. It is shown together with `updatedAt`, in place of the size. */
  uploaderName?: string;
  updatedAt?: number | string | null;
  /** Percentage of a running download. 0 when there is none. */
  downloadProgress?: number;
  /** True when the card is only a caption below an image or video, in a single line and without an icon. */
  isCaption?: boolean;
  /** A thumbnail of the content, which replaces the icon of the file type. */
  thumbnail?: ReactNode;
}

function detailOf({ size, mlink, uploaderName, updatedAt }: FileCardProps): string | undefined {
  if (uploaderName) return [uploaderName, formatWhen(updatedAt)].filter(Boolean).join(' | ');
  return size && size > 0 ? formatFileSize(size) : mlink;
}

export function FileCard(props: FileCardProps) {
  const { name, uploaderName = '', downloadProgress = 0, isCaption = false, thumbnail } = props;
  const detail = detailOf(props);
  return (
    <span className={`${styles.card} ${isCaption ? styles.caption : ''}`}>
      {!isCaption &&
        (thumbnail ?? (
          <img className={styles.icon} src={getFileTypeImage(getFileExtension(name).toLowerCase())} alt="" />
        ))}
      <span className={styles.words}>
        <span className={styles.name} dir="auto" title={name}>
          {name}
        </span>
        {downloadProgress > 0 ? (
          <Progress className={styles.progress} size={6} animated value={downloadProgress} aria-label={name} />
        ) : (
          detail && (
            <span className={styles.detail} title={detail}>
              {/* Without `bdi`, the time behind an Arabic name would be torn apart: "1:44 | … AM". */}
              <bdi>{uploaderName}</bdi>
              {detail.slice(uploaderName.length)}
            </span>
          )
        )}
      </span>
    </span>
  );
}
