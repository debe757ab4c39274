import { useLayoutEffect } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../foundation/store/store';
import { navigationSliceActions as actions } from './navigationSlice';
import { uncoverConversation } from './panelThunks';

/** Stores whether the window is too narrow for a panel beside the conversation. */
export function useNarrowWindow(): void {
  const dispatch = useDispatch<AppDispatch>();
  useLayoutEffect(() => {
    const narrow = matchMedia('(max-width: 960px)');
    const tell = () => {
      dispatch(actions.setNarrow(narrow.matches));
      const text = document.activeElement?.closest('.chat-panel [contenteditable="true"]');
      // In a narrow window, closes a panel that would cover the conversation in which the user is writing.
      if (text?.textContent?.trim()) dispatch(uncoverConversation());
    };
    tell();
    narrow.addEventListener('change', tell);
    return () => narrow.removeEventListener('change', tell);
  }, [dispatch]);
}
