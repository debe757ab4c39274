import { useCallback, useEffect, useState } from 'react';
import { getLocalPref, setLocalPref } from '../../preferences/localPref';

/** Event that the preferences dialog sends after it has changed the same setting. */
const CHANGED = 'hideMutedChatsChanged';

/** Returns whether muted chats are hidden, and a function that toggles this. */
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
