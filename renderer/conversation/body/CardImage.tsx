import { useState } from 'react';

/** Tells other sites nothing of where it is shown, and leaves when it doesn't load. */
export function CardImage({ url, className }: { url: string | null | undefined; className?: string }) {
  const [failed, setFailed] = useState<string | null>(null);
  if (!url || url === failed) return null;
  return (
    <img
      src={url}
      alt=""
      className={className}
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setFailed(url)}
    />
  );
}
