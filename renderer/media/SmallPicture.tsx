import { useState } from 'react';
import { useCachedPicture } from './useCachedPicture';

interface SmallPictureProps {
  /** Under which the media cache holds it. */
  cacheKey: string | null;
  address: string | null;
  className?: string;
}

/** A picture beside words. Its place is empty until it is there, and when it can't be shown. */
export function SmallPicture({ cacheKey, address, className }: SmallPictureProps) {
  const [broken, setBroken] = useState<string>();
  const source = useCachedPicture({ key: cacheKey, address });
  if (!source || source === broken) return <span className={className} />;
  return <img src={source} alt="" className={className} onError={() => setBroken(source)} />;
}
