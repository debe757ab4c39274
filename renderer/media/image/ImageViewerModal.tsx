import { ChevronLeft, ChevronRight, ImageOff, type LucideIcon, Minus, Plus, X } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { DownloadButton } from '../DownloadButton';
import type { ViewerDownload } from '../useViewerDownload';
import styles from './ImageViewerModal.module.css';
import { useImageZoom } from './useImageZoom';

export interface ImageViewerModalProps {
  /** Undefined while it is fetched, empty when it can't be had. */
  picture: string | undefined;
  pictureId: string | number;
  name: string;
  galleryCount: number;
  galleryIndex: number;
  download: ViewerDownload | null;
  onShow: (index: number) => void;
  onClose: () => void;
}

interface ToolProps {
  icon: LucideIcon;
  textKey: string;
  onClick: () => void;
  className?: string;
  disabled?: boolean;
  testId?: string;
}

function Tool({ icon, textKey, onClick, className = '', disabled, testId }: ToolProps) {
  const label = translator.__(textKey);
  return (
    <button
      type="button"
      className={`${styles.tool} ${className}`}
      title={label}
      aria-label={label}
      disabled={disabled}
      data-testid={testId}
      onClick={onClick}
    >
      <Icon icon={icon} size={20} />
    </button>
  );
}

function Gallery({ galleryCount: count, galleryIndex: index, onShow }: ImageViewerModalProps) {
  const step = (to: number) => to >= 0 && to < count && onShow(to);
  const onKey = useEffectEvent(({ key, target }: KeyboardEvent) => {
    // There they move the slider.
    if (target instanceof HTMLInputElement) return;
    if (key === 'ArrowLeft') step(index - 1);
    if (key === 'ArrowRight') step(index + 1);
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKey(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
  return (
    <>
      <Tool
        icon={ChevronLeft}
        textKey="image_viewer_previous"
        testId="image-viewer-previous"
        className={styles.previous}
        disabled={index <= 0}
        onClick={() => step(index - 1)}
      />
      <Tool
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

type Zoom = ReturnType<typeof useImageZoom>;

function Picture({ picture, name, zoom }: Pick<ImageViewerModalProps, 'picture' | 'name'> & { zoom: Zoom }) {
  const [broken, setBroken] = useState<string>();
  if (picture === undefined) return <Spinner size={32} label={translator.__('please_wait')} />;
  if (!picture || picture === broken) {
    return (
      <p className={styles.failed} role="alert">
        <Icon icon={ImageOff} size={32} strokeWidth={1.5} />
        {translator.__('image_viewer_failed')}
      </p>
    );
  }
  return (
    <img
      key={picture}
      src={picture}
      alt={name}
      draggable={false}
      className={`${styles.picture} ${zoom.isDragging ? styles.isDragging : ''}`}
      style={{ transform: zoom.transform }}
      data-zoomed={zoom.zoom > 0 || undefined}
      onError={() => setBroken(picture)}
      {...zoom.dragging}
    />
  );
}

function ZoomBar({ zoom, setZoom, zoomIn, zoomOut, fit }: Zoom) {
  return (
    <div className={styles.zoom}>
      <Tool icon={Minus} textKey="image_viewer_zoom_out" onClick={zoomOut} />
      <input
        type="range"
        min={0}
        max={1}
        step={0.01}
        value={zoom}
        aria-label={translator.__('image_viewer_zoom')}
        aria-valuetext={`${Math.round((1 + zoom) * 100)}%`}
        onChange={({ target }) => setZoom(Number(target.value))}
      />
      <Tool icon={Plus} textKey="image_viewer_zoom_in" onClick={zoomIn} />
      <button type="button" className={`${styles.tool} ${styles.fit}`} onClick={fit}>
        {translator.__('image_viewer_fit')}
      </button>
    </div>
  );
}

/** In the dialog as a component of its own: the dialog draws what it holds a moment after itself. */
function Viewer(props: ImageViewerModalProps) {
  const { picture, pictureId, name, galleryCount, galleryIndex, download, onClose } = props;
  const zoom = useImageZoom(pictureId);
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
        <Tool icon={X} textKey="close_word" onClick={onClose} />
      </header>
      {/* The focus starts where no key does anything by mistake. */}
      <div className={styles.stage} tabIndex={-1} data-autofocus>
        <Picture picture={picture} name={name} zoom={zoom} />
        {galleryCount > 1 && <Gallery {...props} />}
      </div>
      <ZoomBar {...zoom} />
    </>
  );
}

/** A picture as large as the window, with the others of its message beside it. */
export function ImageViewerModal(props: ImageViewerModalProps) {
  return (
    <Dialog
      opened
      fullScreen
      withCloseButton={false}
      onClose={props.onClose}
      radius={0}
      padding={0}
      transitionProps={{ duration: 0 }}
      classNames={{ inner: styles.inner, content: styles.content, body: styles.body }}
      styles={{ content: { background: 'var(--veil)' } }}
      aria-label={props.name}
    >
      <Viewer {...props} />
    </Dialog>
  );
}
