import { useRef } from 'react';

/** While a dialog closes it goes on showing what it showed. */
export function useLast<Value>(value: Value | null): Value | null {
  const last = useRef(value);
  if (value !== null) last.current = value;
  return last.current;
}
