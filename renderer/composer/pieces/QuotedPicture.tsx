import { type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import { selectDomain, selectSessionId } from '../../auth/authSelectors';
import { appendRequestToken } from '../../foundation/addresses';
import { isTenantUrl } from '../../foundation/isTenantUrl';
import { KV } from '../../foundation/KV';
import { usePinnedMediaKey } from '../../foundation/mediaCachePins';
import type { RootState } from '../../foundation/store/store';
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
  const cached = useSelector((state: RootState) => state.mediaCache[address]);
  const sessionId = useSelector(selectSessionId);
  const domain = useSelector(selectDomain);
  usePinnedMediaKey(address);
  useEffect(() => {
    if (cached) return;
    const sameOrigin = isTenantUrl(address, domain);
    const url = sameOrigin ? appendRequestToken(address, true, sessionId) : address;
    const payload = { url, sessionId, sameOrigin, key: address, type: 'attachment' };
    KV.chatHistoryWorker?.postMessage({ type: 'IMAGE_CACHE_SET_DATA', payload });
  }, [cached, address, sessionId, domain]);
  return cached ? <img src={cached} alt="" className={styles.picture} /> : <span className={styles.picture} />;
}

export function QuotedPicture({ address, isGif }: { address: string; isGif: boolean }) {
  return isGif ? <StillGif address={address} /> : <CachedPicture address={address} />;
}
