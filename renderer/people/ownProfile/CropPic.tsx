import { Slider } from '@mantine/core';
import { useRef, useState } from 'react';
import Cropper, { type Area, type MediaSize } from 'react-easy-crop';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import { cropSideFor, photoSideFor } from './cropGeometry';
import { cutSquare } from './cutSquare';
import styles from './ownProfileDialogs.module.css';

interface CropPicProps {
  /** The original image as a data URL. */
  src: string;
  /** Called with undefined when a crop begins, and with null when it has failed. */
  setCroppedImageObj: (file: File | null | undefined) => void;
  /** Called when the file is not a valid image. */
  setFileChange: () => void;
}

const MOST_ZOOM = 4;
const CIRCULAR = 'profile-style-circular';

/** Lets the user choose the square part of an image for their profile photo. */
export function CropPic({ src, setCroppedImageObj, setFileChange }: CropPicProps) {
  const [place, setPlace] = useState({ x: 0, y: 0 });
  const [zoom, setZoom] = useState(1);
  const [side, setSide] = useState(0);
  /** Increased by each crop. An earlier crop can finish later, and its result is then ignored. */
  const newest = useRef(0);

  const measure = (media: MediaSize) => {
    const shown = cropSideFor(media);
    if (shown > 0) setSide(shown);
    else setFileChange();
  };
  const cut = async (_shown: Area, area: Area) => {
    if (side === 0 || !area.width || !area.height) return;
    newest.current += 1;
    const own = newest.current;
    setCroppedImageObj(undefined);
    try {
      const file = await cutSquare(src, area, photoSideFor(side, area.width));
      if (own !== newest.current) return;
      if (!file) log.error('[CropPic] Canvas is empty');
      setCroppedImageObj(file);
    } catch (failure) {
      log.error('[CropPic]', (failure as Error)?.message);
      if (own === newest.current) setCroppedImageObj(null);
    }
  };
  return (
    <>
      <div className={styles.cropArea}>
        <Cropper
          image={src}
          crop={place}
          zoom={zoom}
          maxZoom={MOST_ZOOM}
          aspect={1}
          cropSize={side ? { width: side, height: side } : undefined}
          cropShape={document.body.classList.contains(CIRCULAR) ? 'round' : 'rect'}
          showGrid={false}
          onCropChange={setPlace}
          onZoomChange={setZoom}
          onMediaLoaded={measure}
          onCropComplete={(shown, area) => void cut(shown, area)}
          mediaProps={{ onError: setFileChange }}
        />
      </div>
      <Slider
        className={styles.zoom}
        thumbLabel={translator.__('profile_photo_zoom')}
        label={null}
        min={1}
        max={MOST_ZOOM}
        step={0.05}
        value={zoom}
        onChange={setZoom}
      />
    </>
  );
}
