import { type ReactNode, useState } from 'react';

interface RemoteImageProps {
  url: string | null | undefined;
  alt?: string;
  className?: string;
  /** Shown if the image can't be loaded. */
  children?: ReactNode;
}

/**
 * An image from another website. The request has no referrer, so that the website doesn't learn where the image is
 * shown.
 */
export function RemoteImage({ url, alt = '', className, children = null }: RemoteImageProps) {
  const [failed, setFailed] = useState<string | null>(null);
  if (!url || url === failed) return children;
  return (
    <img
      src={url}
      alt={alt}
      className={className}
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setFailed(url)}
    />
  );
}
