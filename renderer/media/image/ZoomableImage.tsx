import { ImageOff, Minus, Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { useImageZoom } from './useImageZoom';
import { ViewerTool } from './ViewerTool';
import styles from './ZoomableImage.module.css';

interface ZoomableImageProps {
  /** Undefined while the image is loading. Empty when it can't be loaded. */
  image: string | undefined;
  /** When this ID changes, the zoom is reset. */
  imageId: string | number;
  name: string;
  onImageError?: () => void;
  /** Buttons on top of the image. */
  children?: ReactNode;
}

type Zoom = ReturnType<typeof useImageZoom>;

function ViewedImage({ image, name, zoom, onImageError }: ZoomableImageProps & { zoom: Zoom }) {
  const [broken, setBroken] = useState<string>();
  const [arrived, setArrived] = useState<string>();
  if (image === undefined) return <Spinner size={32} label={translator.__('please_wait')} />;
  if (!image || image === broken) {
    return (
      <p className={styles.failed} role="alert">
        <Icon icon={ImageOff} size={32} strokeWidth={1.5} />
        {translator.__('image_viewer_failed')}
      </p>
    );
  }
  return (
    <>
      <img
        key={image}
        src={image}
        alt={name}
        draggable={false}
        className={`${styles.picture} ${zoom.isDragging ? styles.isDragging : ''}`}
        style={{ transform: zoom.transform }}
        data-zoomed={zoom.zoom > 0 || undefined}
        onLoad={({ currentTarget }) => {
          setArrived(image);
          zoom.measure(currentTarget);
        }}
        onError={() => {
          setBroken(image);
          onImageError?.();
        }}
        {...zoom.dragging}
      />
      {image !== arrived && (
        <span className={styles.waiting}>
          <Spinner size={32} label={translator.__('please_wait')} />
        </span>
      )}
    </>
  );
}

function ZoomBar({ zoom, scale, setZoom, zoomIn, zoomOut, fit }: Zoom) {
  return (
    <div className={styles.zoom}>
      <ViewerTool icon={Minus} textKey="image_viewer_zoom_out" onClick={zoomOut} />
      <input
        type="range"
        min={0}
        max={1}
        step={0.01}
        value={zoom}
        aria-label={translator.__('image_viewer_zoom')}
        aria-valuetext={`${Math.round(scale * 100)}%`}
        onChange={({ target }) => setZoom(Number(target.value))}
      />
      <ViewerTool icon={Plus} textKey="image_viewer_zoom_in" onClick={zoomIn} />
      <button type="button" className={`${styles.tool} ${styles.fit}`} onClick={fit}>
        {translator.__('image_viewer_fit')}
      </button>
    </div>
  );
}

/** Fits an image into the available space, with a zoom bar below it. A zoomed image can be dragged. */
export function ZoomableImage(props: ZoomableImageProps) {
  const zoom = useImageZoom(props.imageId);
  return (
    <>
      {/* This element gets the initial focus and ignores keys. Otherwise, Enter or Space could press a button by accident. */}
      <div className={styles.stage} tabIndex={-1} data-autofocus>
        <ViewedImage {...props} zoom={zoom} />
        {props.children}
      </div>
      <ZoomBar {...zoom} />
    </>
  );
}
