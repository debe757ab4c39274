import { useEffect, useState } from 'react';

const REFRESH_MS = 30_000;

/** The time, for a text that counts minutes. It stands still while nobody reads it. */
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
