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
      // In a narrow window, a panel would cover the message that the user is writing, so the panel is closed.
      if (text?.textContent?.trim()) dispatch(uncoverConversation());
    };
    tell();
    narrow.addEventListener('change', tell);
    return () => narrow.removeEventListener('change', tell);
  }, [dispatch]);
}
