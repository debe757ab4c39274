import { useEffect, useState } from 'react';

const REFRESH_MS = 30_000;

/** Returns the current time for texts such as "5 minutes ago". Updated every 30 seconds while `isRead` is true. */
export function useMinuteClock(isRead: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isRead) return undefined;
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), REFRESH_MS);
    return () => clearInterval(timer);
  }, [isRead]);
  return now;
}
