import { type ReactNode, useState } from 'react';

interface RemoteImageProps {
  url: string | null | undefined;
  alt?: string;
  className?: string;
  /** Stands in its place when it doesn't load. */
  children?: ReactNode;
}

/** Tells other sites nothing of where it is shown, and leaves when it doesn't load. */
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
