import { formatFileSize, type TileSize } from '../../foundation/utils/files';

interface FileCardProps {
  fromChatPanel?: boolean;
  name: string;
  /** Shown when the size is unknown. */
  mlink?: string;
  dim?: TileSize;
  size?: number;
  iconImage?: string;
  altText?: string;
  /** In place of the picture. */
  fileFAIcon?: string;
  isDownloading?: boolean;
  downloadProgress?: number;
  forceSmallThumb?: boolean;
  uploaderName?: string;
  updatedAt?: number | string | null;
}

/** One file: its kind, name and size. */
export function FileCard({ name, size, mlink, iconImage, altText = '' }: FileCardProps) {
  return (
    <div style={{ display: 'flex', alignItems: 'center', gap: 8, minWidth: 0 }}>
      {iconImage && <img src={iconImage} alt={altText} height={36} />}
      <div style={{ minWidth: 0 }}>
        <div style={{ overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' }}>{name}</div>
        <small>{size ? formatFileSize(size) : mlink}</small>
      </div>
    </div>
  );
}
