import { useEffect, useState } from 'react';

/** Number of seconds for which `isRunning` was true. */
export function useElapsedTime(isRunning: boolean): number {
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(() => setSeconds((before) => before + 1), 1000);
    return () => clearInterval(timer);
  }, [isRunning]);
  return seconds;
}

/** Formats a duration as minutes and seconds. There are no hours, so the minutes can exceed 59. */
export function formatSeconds(seconds: number): string {
  const whole = seconds >= 0 ? Math.floor(seconds) : 0;
  return [Math.floor(whole / 60), whole % 60].map((part) => String(part).padStart(2, '0')).join(':');
}
