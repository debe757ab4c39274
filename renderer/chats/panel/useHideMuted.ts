import { useCallback, useEffect, useState } from 'react';
import { getLocalPref, setLocalPref } from '../../preferences/localPref';

/** The preferences dialog sends it after it changed the same choice. */
const CHANGED = 'hideMutedChatsChanged';

/** Whether muted chats are left out of the list, and how to change that. */
export function useHideMuted(): [hideMuted: boolean, toggle: () => void] {
  const [hideMuted, setHideMuted] = useState(() => getLocalPref().hideMutedChats);
  useEffect(() => {
    const read = () => setHideMuted(getLocalPref().hideMutedChats);
    addEventListener(CHANGED, read);
    return () => removeEventListener(CHANGED, read);
  }, []);
  const toggle = useCallback(() => {
    setLocalPref({ hideMutedChats: !hideMuted });
    setHideMuted(!hideMuted);
  }, [hideMuted]);
  return [hideMuted, toggle];
}
