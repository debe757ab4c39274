import { useCallback, useEffect, useState } from 'react';
import { getLocalPref, setLocalPref } from '../../preferences/localPref';

/** Event that the preferences dialog sends after the user has changed whether muted chats are hidden. */
const CHANGED = 'hideMutedChatsChanged';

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
