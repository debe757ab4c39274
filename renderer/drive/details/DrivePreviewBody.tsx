/*
 * Renders the body of a file preview according to its kind and falls back step by step when the
 * media can't be played. A video without a picture becomes an audio player with a warning, and a
 * loading error leaves only the warning with a button for the web. Both fallbacks are remembered
 * for one preview object, so they end as soon as another one is passed in.
 */
import { Button } from '@mantine/core';
import { useState } from 'react';
import type { DrivePreview } from '../../server/apiSchemas/drive';
import { DriveIcon } from '../text/DriveIcon';
import { driveIconName } from '../text/driveIconName';
import { driveText } from '../text/driveText';
import styles from './DrivePreviewBody.module.css';
import { PreviewWarning } from './PreviewWarning';

interface DrivePreviewBodyProps {
  preview: DrivePreview;
  name: string;
  onOpenWeb: () => void;
}

/** Previews text, video or audio. A file without a preview can be opened on the web. */
export function DrivePreviewBody({ preview, name, onOpenWeb }: DrivePreviewBodyProps) {
  const { kind, url, text, truncated, content_type } = preview;
  // Holds the failed preview itself instead of a flag. The comparison below then fails for a new
  // preview, and no effect is needed to reset the state.
  const [failed, setFailed] = useState<DrivePreview | null>(null);
  /** Set when this computer can play only the sound of the video, for example because of its format. */
  const [withoutPicture, setWithoutPicture] = useState<DrivePreview | null>(null);
  const warning = <PreviewWarning text={driveText('preview_failed')} action="open_web" onAction={onOpenWeb} />;
  if (failed === preview) return warning;
  // Shared by both players, so an error in the audio fallback of a video also ends in the warning.
  const media = {
    src: url,
    controls: true,
    // The player's own "Download" would open the file in the browser.
    controlsList: 'nodownload',
    preload: 'metadata',
    onError: () => setFailed(preview),
  } as const;
  // When the metadata of a video reports a width of 0, this selects the audio case. `kind` is
  // still "video" there, which is how that case knows to show the warning instead of the icon.
  switch (withoutPicture === preview ? 'audio' : kind) {
    case 'web':
      return (
        <div className={styles.web}>
          <DriveIcon name={driveIconName({ kind: 'file', content_type })} size={48} strokeWidth={1.25} />
          <p>{driveText('web_preview')}</p>
          <Button variant="default" onClick={onOpenWeb}>
            {driveText('open_web')}
          </Button>
        </div>
      );
    case 'text':
      return (
        <div className={styles.page}>
          {truncated && <p role="status">{driveText('preview_truncated')}</p>}
          <pre dir="auto">{text}</pre>
        </div>
      );
    case 'video':
      return (
        <video
          className={styles.video}
          aria-label={name}
          {...media}
          onLoadedMetadata={({ currentTarget }) => currentTarget.videoWidth === 0 && setWithoutPicture(preview)}
        />
      );
    case 'audio':
      return (
        <div className={styles.sound}>
          {kind === 'video' ? warning : <DriveIcon name="file-audio" size={48} strokeWidth={1.25} />}
          <audio aria-label={name} {...media} />
        </div>
      );
    default:
      return null;
  }
}
