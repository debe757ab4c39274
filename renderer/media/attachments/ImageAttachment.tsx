/*
 * Shows an image message as a clickable picture with a download button over it, and a caption
 * unless the image has to fill its container. The picture is chosen anew at each render from the
 * cached image and two smaller addresses, skipping those that failed to load. If no candidate is
 * left and none is on its way, new addresses are requested for the file.
 */
import { ImageOff } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useDispatch } from 'react-redux';
import { FileCard } from '../../composer/pieces/FileCard';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { uniqueTexts } from '../../foundation/utils/uniqueTexts';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import { mediaBoxSize } from '../mediaBoxSize';
import { imageSourceOf, mediaCacheKeyOf } from '../mediaCacheKeyOf';
import { fileLogLine, openImage } from '../openAttachment';
import { refreshFileAddresses } from '../refreshFileAddresses';
import { useCachedImage } from '../useCachedImage';
import styles from './attachments.module.css';
import { DownloadAction } from './DownloadAction';

/** Shows the full image once it is cached, and a thumbnail until then. */
function ImageOrThumbnail(file: MultimediaMsgProps) {
  // Addresses that the img element couldn't load. They stay excluded until the component unmounts.
  const [broken, setBroken] = useState<readonly string[]>([]);
  const note = fileLogLine('image download', file);
  const cached = useCachedImage({ key: mediaCacheKeyOf(file), address: imageSourceOf(file), note });
  // The order sets the preference. For example, if nothing is cached yet and the thumbnail fails,
  // the thumbnail enters the list and the next render picks the preview.
  const source = uniqueTexts(cached, file.thumbnailUrl, file.previewUrl).find((address) => !broken.includes(address));
  // Only undefined counts as still loading. Any other result from the cache ends the wait, as does
  // a file without an image source.
  const isComing = cached === undefined && imageSourceOf(file) !== null;
  const dispatch = useDispatch<AppDispatch>();
  const isMissing = !source && !isComing;
  const { fileId } = file;
  // Runs when the picture becomes missing or the file changes while it is, not at each render, so
  // a failed renewal isn't repeated in a loop.
  useEffect(() => {
    if (isMissing) void dispatch(refreshFileAddresses(fileId));
  }, [isMissing, fileId, dispatch]);
  if (source) {
    return <img src={source} alt={file.name} draggable={false} onError={() => setBroken([...broken, source])} />;
  }
  return isComing ? (
    <span role="img" aria-label={file.name} />
  ) : (
    <span className={styles.noPicture}>
      <Icon icon={ImageOff} size={24} strokeWidth={1.5} />
      <span className={styles.name}>{file.fill ? file.name : translator.__('media_picture_failed')}</span>
    </span>
  );
}

export function ImageAttachment(file: MultimediaMsgProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { fill, name = '', size, downloadProgress } = file;
  const { width, height } = mediaBoxSize(file.widthPx, file.heightPx);
  const image = (
    <div className={styles.media} style={fill ? { height: '100%' } : { width, aspectRatio: `${width} / ${height}` }}>
      <button type="button" className={styles.picture} title={name} onClick={() => dispatch(openImage(file))}>
        <ImageOrThumbnail {...file} />
      </button>
      <DownloadAction file={file} isOverMedia />
    </div>
  );
  // A filling image takes its height from the container instead of its own aspect ratio, and has
  // no caption.
  if (fill) return image;
  return (
    <div className={styles.withCaption}>
      {image}
      <FileCard isCaption name={name} size={size} downloadProgress={downloadProgress} />
    </div>
  );
}
