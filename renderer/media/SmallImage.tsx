import { useState } from 'react';
import { useCachedImage } from './useCachedImage';

interface SmallImageProps {
  cacheKey: string | null;
  address: string | null;
  className?: string;
}

/** A small image next to text. Shows an empty space while the image is loading and when it fails. */
export function SmallImage({ cacheKey, address, className }: SmallImageProps) {
  const [broken, setBroken] = useState<string>();
  const source = useCachedImage({ key: cacheKey, address });
  if (!source || source === broken) return <span className={className} />;
  return <img src={source} alt="" className={className} onError={() => setBroken(source)} />;
}
