import { useState } from 'react';

const KEY = 'recorder.navOpen';

function readNavOpen(): boolean {
  try {
    return localStorage.getItem(KEY) !== '0';
  } catch {
    return true;
  }
}

/** Whether the navigation column shows, as the person last left it. */
export function useNavOpen(): [boolean, (isOpen: boolean) => void] {
  const [isOpen, setOpen] = useState(readNavOpen);
  const change = (next: boolean) => {
    setOpen(next);
    try {
      localStorage.setItem(KEY, next ? '1' : '0');
    } catch {
      // Without storage the choice holds for this run.
    }
  };
  return [isOpen, change];
}
