/*
 * Draws the small square picture beside a quoted message. A GIF goes to StillGif, where a hidden
 * img loads the file and its load event copies one frame to a canvas. Other images go to
 * SmallImage, with the address also serving as the cache key.
 */
import { type SyntheticEvent, useRef, useState } from 'react';
import { SmallImage } from '../../media/SmallImage';
import styles from './ReplySnippet.module.css';

const SIDE = 42;

/** Shows only the first frame of a GIF, because a moving one would distract the user. */
function StillGif({ address }: { address: string }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [isDrawn, setDrawn] = useState(false);
  const draw = ({ currentTarget: image }: SyntheticEvent<HTMLImageElement>) => {
    const { naturalWidth: width, naturalHeight: height } = image;
    // The largest centred square is cut out, so nothing is stretched: 200 by 100 gives side 100,
    // left 50 and top 0.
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

export function QuotedImage({ address, isGif }: { address: string; isGif: boolean }) {
  if (isGif) return <StillGif address={address} />;
  return <SmallImage cacheKey={address} address={address} className={styles.picture} />;
}
