import { useState } from 'react';

const KEY = 'recorder.navOpen';

function readNavOpen(): boolean {
  try {
    return localStorage.getItem(KEY) !== '0';
  } catch {
    return true;
  }
}

/**
 * Returns whether the panel's navigation is open, and a function to open or close it. The choice is stored on the
 * device.
 */
export function useNavOpen(): [boolean, (isOpen: boolean) => void] {
  const [isOpen, setOpen] = useState(readNavOpen);
  const change = (next: boolean) => {
    setOpen(next);
    try {
      localStorage.setItem(KEY, next ? '1' : '0');
    } catch {
      // If storage is full or blocked, the setting is lost when the panel is unloaded.
    }
  };
  return [isOpen, change];
}
