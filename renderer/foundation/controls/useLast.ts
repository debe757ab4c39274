import { useRef } from 'react';

/** Returns the last value that wasn't null, so that a dialog keeps its content while it fades out. */
export function useLast<Value>(value: Value | null): Value | null {
  const last = useRef(value);
  if (value !== null) last.current = value;
  return last.current;
}
