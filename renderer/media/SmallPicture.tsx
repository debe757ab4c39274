import { useState } from 'react';
import { useCachedPicture } from './useCachedPicture';

interface SmallPictureProps {
  /** Key of the image in the media cache. */
  cacheKey: string | null;
  address: string | null;
  className?: string;
}

/** A small image next to text. Shows an empty space while the image is loading and when it fails. */
export function SmallPicture({ cacheKey, address, className }: SmallPictureProps) {
  const [broken, setBroken] = useState<string>();
  const source = useCachedPicture({ key: cacheKey, address });
  if (!source || source === broken) return <span className={className} />;
  return <img src={source} alt="" className={className} onError={() => setBroken(source)} />;
}
