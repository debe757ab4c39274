/*
 * Lays out the image viewer that fills the window: a header with the name, position and download
 * button, then the zoomable image. It keeps no state of its own. A switch to another image is
 * requested through `onShow`, and the new image then arrives as new props. `Gallery` is placed
 * inside the zoom area when the message has more than one image, so its arrow keys are active only
 * then.
 */
import { ChevronLeft, ChevronRight, X } from 'lucide-react';
import { useEffect, useEffectEvent } from 'react';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { DownloadButton } from '../DownloadButton';
import type { ViewerDownload } from '../useViewerDownload';
import styles from './ImageViewerModal.module.css';
import { ViewerTool } from './ViewerTool';
import { ZoomableImage } from './ZoomableImage';

interface ImageViewerModalProps {
  /** Undefined while the image is loading. Empty when it can't be loaded. */
  image: string | undefined;
  /**
   * Has to differ between the images of a message, because a change of this value is what resets
   * the zoom.
   */
  imageId: string | number;
  name: string;
  galleryCount: number;
  /**
   * Counts from 0. The header adds 1, so index 0 of 4 images is shown with the numbers 1 and 4.
   */
  galleryIndex: number;
  download: ViewerDownload | null;
  onShow: (index: number) => void;
  onClose: () => void;
}

function Gallery({ galleryCount: count, galleryIndex: index, onShow }: ImageViewerModalProps) {
  // Ignores a step past either end, so the images don't wrap around. The arrow keys rely on this
  // check, as they bypass the disabled buttons. With 3 images, a step from index 2 leads to 3,
  // which isn't below 3, so `onShow` isn't called.
  const step = (to: number) => to >= 0 && to < count && onShow(to);
  // As an effect event, this sees the `index` and `count` of the latest render. A plain function
  // in the effect below would keep stepping from the image that was shown first.
  const onKey = useEffectEvent(({ key, target }: KeyboardEvent) => {
    // While the zoom slider has the focus, arrow keys change the zoom instead of the image.
    if (target instanceof HTMLInputElement) return;
    if (key === 'ArrowLeft') step(index - 1);
    if (key === 'ArrowRight') step(index + 1);
  });
  // Listens on the window, so that the keys work wherever the focus is in the dialog. The listener
  // is added once and removed when the gallery disappears.
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKey(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
  return (
    <>
      <ViewerTool
        icon={ChevronLeft}
        textKey="image_viewer_previous"
        testId="image-viewer-previous"
        className={styles.previous}
        disabled={index <= 0}
        onClick={() => step(index - 1)}
      />
      <ViewerTool
        icon={ChevronRight}
        textKey="image_viewer_next"
        testId="image-viewer-next"
        className={styles.next}
        disabled={index >= count - 1}
        onClick={() => step(index + 1)}
      />
    </>
  );
}

function Viewer(props: ImageViewerModalProps) {
  const { image, imageId, name, galleryCount, galleryIndex, download, onClose } = props;
  return (
    <>
      <header className={styles.head}>
        <h2 dir="auto" title={name}>
          {name}
        </h2>
        {galleryCount > 1 && (
          <span className={styles.position} aria-live="polite" data-testid="image-viewer-position">
            {fillTemplate('image_viewer_position', { index: galleryIndex + 1, total: galleryCount })}
          </span>
        )}
        <DownloadButton light download={download} />
        <ViewerTool icon={X} textKey="close_word" onClick={onClose} />
      </header>
      <ZoomableImage image={image} imageId={imageId} name={name}>
        {galleryCount > 1 && <Gallery {...props} />}
      </ZoomableImage>
    </>
  );
}

/** Shows an image in the whole window. The user can switch to the other images of the message. */
export function ImageViewerModal(props: ImageViewerModalProps) {
  return (
    <Dialog
      opened
      isPassing
      fullScreen
      withCloseButton={false}
      onClose={props.onClose}
      radius={0}
      padding={0}
      transitionProps={{ duration: 0 }}
      classNames={{ content: styles.content, body: styles.body }}
      styles={{ content: { background: 'var(--veil)' } }}
      aria-label={props.name}
    >
      <Viewer {...props} />
    </Dialog>
  );
}
