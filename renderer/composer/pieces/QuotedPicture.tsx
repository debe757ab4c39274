import { type SyntheticEvent, useRef, useState } from 'react';
import { useCachedPicture } from '../../media/useCachedPicture';
import styles from './ReplySnippet.module.css';

const SIDE = 42;

/** The first picture of a GIF: what is quoted must not move beside what is written. */
function StillGif({ address }: { address: string }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [isDrawn, setDrawn] = useState(false);
  const draw = ({ currentTarget: image }: SyntheticEvent<HTMLImageElement>) => {
    const { naturalWidth: width, naturalHeight: height } = image;
    const side = Math.min(width, height);
    const left = (width - side) / 2;
    const top = (height - side) / 2;
    canvas.current?.getContext('2d')?.drawImage(image, left, top, side, side, 0, 0, SIDE, SIDE);
    setDrawn(true);
  };
  return (
    <>
      <canvas ref={canvas} className={styles.picture} width={SIDE} height={SIDE} />
      {!isDrawn && <img src={address} alt="" hidden referrerPolicy="no-referrer" onLoad={draw} />}
    </>
  );
}

/** From the page's cache of pictures; until it is there its place is grey. */
function CachedPicture({ address }: { address: string }) {
  const cached = useCachedPicture({ key: address, address });
  return cached ? <img src={cached} alt="" className={styles.picture} /> : <span className={styles.picture} />;
}

export function QuotedPicture({ address, isGif }: { address: string; isGif: boolean }) {
  return isGif ? <StillGif address={address} /> : <CachedPicture address={address} />;
}
